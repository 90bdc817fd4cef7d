#pragma once

// Tables of the report engine whose columns are figures of one subject: a statement, a fund's quarter, a sector's day.

#include "quotehost/reports/ReportFiles.h"

#include <cmath>
#include <initializer_list>

constexpr double NoFigure = NAN; // an empty cell

inline double Ratio(double part, double whole) { return whole > 0 ? part / whole : NoFigure; }

inline double Percent(double part, double whole) { return 100 * Ratio(part, whole); }

template <typename Subject>
struct FigureColumn
{
    const char* name; // with its unit
    int decimals;
    double (*value)(const Subject&);
};

enum class ValueType {
    Whole = 0,
    Floating = 1,
    Date = 2,
    Text = 3,
};

// Where a window finds an indicator.
struct IndicatorPlace
{
    std::string name;
    int table = 0;
    int field = 0;
    ValueType type = ValueType::Floating;
    int decimals = 0;
};

std::string FieldName(int field);
std::string FigureText(double value, int decimals);
std::string RowText(std::initializer_list<std::string_view> cells);
std::string HeadText(std::span<const int> fields);
CMarketFiles::NamedFile TableFile(int table, std::string text);

// A row begins with the cells that say whose it is; the figures are numbered on from the last of these.
template <typename Subject>
class CFigureTable
{
public:
    CFigureTable(int number, std::vector<int> leadingFields, std::span<const FigureColumn<Subject>> figures)
        : m_number(number), m_fields(std::move(leadingFields)), m_figures(figures)
    {
        for (const FigureColumn<Subject>& figure : figures) {
            m_fields.push_back(m_fields.back() + 1);
            const ValueType type = figure.decimals == 0 ? ValueType::Whole : ValueType::Floating;
            m_places.push_back({ figure.name, number, m_fields.back(), type, figure.decimals });
        }
    }

    const std::vector<IndicatorPlace>& Places() const { return m_places; }

    std::string Row(std::initializer_list<std::string_view> leading, const Subject& subject) const
    {
        std::string row = RowText(leading);
        for (const FigureColumn<Subject>& figure : m_figures) {
            row.back() = '\t';
            row += FigureText(figure.value(subject), figure.decimals) + '\n';
        }
        return row;
    }

    CMarketFiles::NamedFile File(std::span<const std::string> rows) const
    {
        std::string text = HeadText(m_fields);
        for (const std::string& some : rows)
            text += some;
        return TableFile(m_number, std::move(text));
    }

private:
    int m_number;
    std::vector<int> m_fields;
    std::span<const FigureColumn<Subject>> m_figures;
    std::vector<IndicatorPlace> m_places;
};

// The list of a window's indicators. Windows read attributes by position: the first seven are the same for all, the others
// are the window's own.
class CIndicatorFile
{
public:
    using Attributes = std::vector<std::pair<const char*, std::string>>;

    void Add(std::span<const IndicatorPlace> places, const Attributes& further);
    void AddGroup(std::string_view title, std::span<const IndicatorPlace> places, const Attributes& further);
    CMarketFiles::NamedFile File(std::string name) const;

private:
    std::string m_elements;
};
