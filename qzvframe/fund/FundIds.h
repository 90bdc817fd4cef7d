/*
 * Gives the panes and the calculator dialog the numbers by which their message maps and child
 * windows are told apart. Ids must differ within one parent window but may recur in another: 20023
 * is both DefaultPeriodId and FormulaEditorId. The enums are unscoped, so the names themselves
 * must differ throughout.
 */
#pragma once

// The controls and commands of the fund window's panes.

enum FundWindowId {
    ResultGridId = 20001,
    ResultStatusId = 20032,

    IndexTabBarId = 20002,
    CommandIndicatorsTab = 20003,
    IndexSearchId = 20004,
    IndicatorTreeId = 20005,
    TemplateTreeId = 20006,
    CommandTemplatesTab = 20007,

    FundTreeId = 20008,
    FundTabBarId = 20009,
    CommandFundsTab = 20010,

    CommandFetch = 20011,
    CommandExport = 20012,
    CommandManageIndicators = 20013,
    ExpressionEditId = 20014,
    CommandUnion = 20015,
    CommandIntersection = 20016,

    CommandNewConditions = 20017,
    ConditionGridId = 20018,
    CommandDeleteCondition = 20019,
    CommandDeleteAllConditions = 20020,
    CommandDeleteTemplate = 20021,
    CommandSaveTemplate = 20022,
    DefaultPeriodId = 20023,
    DefaultDateId = 20024,
    UseDefaultsId = 20025,

    ParameterGridId = 20031,
};

// A dialog counts for itself: the panes have some of these numbers, too.
enum CalculatorId {
    CommandCheckSyntax = 3076,
    FormulaGroupId = 3074,
    NameEditId = 3078,
    AliasEditId = 3080,
    DataTypeListId = 3082,
    PinyinEditId = 3084,
    FormulaEditorId = 20023,
    SystemTreeId = 20024,
    UserTreeId = 20025,
    CommandUserTab = 20026,
    UserTabBarId = 20027,
    CommandNewIndicator = 20028,
    CommandDeleteIndicator = 20029,
    CommandSaveIndicator = 20030,
};

// The values are grid column indexes counted from 0. ConditionColumnCount, now 5, must stay last
// to remain the number of columns.
enum ConditionColumn { NumberColumn, NameColumn, ParameterColumn, OperatorColumn, ValueColumn, ConditionColumnCount };
