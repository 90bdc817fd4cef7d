/*
 * Collects labelled values as a flat list of rows for a quote panel to draw. Add fills the left
 * and right halves in turn, while Line makes two rows, a label and a value on the right. Line and
 * Separator don't touch the side, so a pair has to be complete before them, or the next Add lands
 * on the right.
 */
#pragma once

#include "data/controls/PriceText.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <vector>

// Rows in the order in which they stand. A value that isn't known leaves its label alone.
class CFieldRows
{
public:
    CFieldRows& Add(const char* label, QuoteField type, double value) // a pair's left half, then its right one
    {
        Append(label, type, m_isRight);
        SetValue(type, value);
        m_isRight = !m_isRight;
        return *this;
    }
    CFieldRows& Add(const char* label, QuoteField type, std::string text)
    {
        Append(label, type, m_isRight);
        rows.back().text = std::move(text);
        m_isRight = !m_isRight;
        return *this;
    }
    CFieldRows& Line(const char* label, QuoteField type, double value) // the whole width
    {
        Append(label, QuoteField::Label, false);
        Append("", type, true);
        SetValue(type, value);
        return *this;
    }
    CFieldRows& Line(const char* label, QuoteField type, std::string text)
    {
        Append(label, QuoteField::Label, false);
        Append("", type, true);
        rows.back().text = std::move(text);
        return *this;
    }
    void Separator() { rows.push_back({ .type = QuoteField::Separator }); }
    // Overwrites the integer of the row added last, even a NothingToDraw left there by SetValue.
    // There must be a row already.
    void Count(int count) { rows.back().integer = count; }
    // Works on the rows present at the call; zeros added later stay.
    void DropZeros()
    {
        for (QuoteFieldRow& row : rows) {
            if (row.integer == 0 && row.number == 0 && row.text.empty())
                row.integer = NothingToDraw;
        }
    }

    std::vector<QuoteFieldRow> rows;

private:
    void Append(const char* label, QuoteField type, bool isRight) { rows.push_back({ .label = label, .type = type, .isRight = isRight }); }

    void SetValue(QuoteField type, double value)
    {
        QuoteFieldRow& row = rows.back();
        const bool mayBeNegative = type == QuoteField::Change || type == QuoteField::Percent;
        switch (type) {
        case QuoteField::Volume:
        case QuoteField::BoughtVolume:
        case QuoteField::SoldVolume:
        case QuoteField::Integer:
        case QuoteField::Count:
        case QuoteField::Date:
        case QuoteField::Wan:
            // The clamp keeps the cast within int: 3e9 becomes 2000000000.
            row.integer = static_cast<int>(std::clamp(value, -2e9, 2e9));
            // A volume of 0.4 is cut to 0 and left out as well, while an Integer or a Count keeps
            // its 0.
            if (row.integer == 0 && type != QuoteField::Integer && type != QuoteField::Count)
                row.integer = NothingToDraw;
            break;
        default:
            row.number = static_cast<float>(value);
            // Change and Percent can rightly be zero or negative, so just a NaN empties them.
            if (std::isnan(value) || (!mayBeNegative && !IsGiven(value)))
                row.integer = NothingToDraw;
        }
    }

    bool m_isRight = false;
};
