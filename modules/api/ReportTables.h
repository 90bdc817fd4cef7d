#pragma once

// The tables that the report engine answers from. Each is a text file "NUMBER.txt" in one folder of the installation: GBK,
// a row a line, tabs between the cells, and the names of the fields ("T001", ...) in the first line.

constexpr const char* ReportTableFolder = "figs\\reportdata\\";

enum ReportTable : int {
    CodeListTable = 100000001,     // T001 list, T002 code, T003 name, T004 the parent's code
    SecurityTable = 100000002,     // T001 security id, T002 code, T003 short name, T004 market
    SectorMemberTable = 100000003, // T001 sector key, T002 security id
    FundTable = 120108000,         // T001 id, T002 code, T003 short name, T005, T011, T012 classes, T006 key, T023 founded, T024 manager
    SectorTable = 210110000,       // T001 title, T002 key, T003 kind, T005 to T010 its code in the list of its kind
    DataDateTable = 431109000,     // T002 a day that the tables by day hold
};

enum SectorKind : int {
    IndustrySector = 2,
    RegionSector = 3,
    ConceptSector = 4,
    StyleSector = 5,
    SecondIndustrySector = 8,
};
