#pragma once

// The user's templates of one kind of window. Each change reads the file anew, so two windows never undo each other's work.

#include <map>
#include <string>
#include <string_view>
#include <vector>

enum class BoardKind { Fund, SectorFinancial, SectorComparison, Stock };

struct tagMyBoard
{
    std::string name;
    std::vector<std::string> keys;                 // of the indicators, in the order in which they were chosen
    std::vector<std::string> periods;              // SectorFinancial, Stock; only real report periods are read
    std::map<std::string, std::string> parameters; // SectorComparison: by key
    std::vector<std::string> growth;               // Stock; empty fields keep their place
    std::vector<std::string> userKeys;             // Fund: written behind the keys, and read as part of them
};

class CBoardTemplates
{
public:
    CBoardTemplates() = default;
    CBoardTemplates(std::string path, BoardKind kind) : m_path(std::move(path)), m_kind(kind) {}

    std::vector<tagMyBoard> Load() const; // a missing file is made; a damaged one is moved aside first

    // False: the file could not be written, and is as it was.
    bool Add(const tagMyBoard& board) const;
    bool Remove(std::string_view name) const;

private:
    std::string m_path;
    BoardKind m_kind = BoardKind::Fund;
};
