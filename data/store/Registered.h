#pragma once

// The base of everything that announces itself with one line beside its code. An entry is listed for as long as it lives, so a
// test can add one of its own for a moment. Entries are made and used on the interface thread alone.

#include <algorithm>
#include <vector>

template <typename Entry>
class Registered
{
public:
    Registered(const Registered&) = delete;
    Registered& operator=(const Registered&) = delete;

    // The lowest order first. Entries of the same order must not depend on each other.
    static std::vector<const Entry*> All()
    {
        std::vector<const Entry*> entries;
        for (const Registered* entry : List())
            entries.push_back(static_cast<const Entry*>(entry));
        return entries;
    }

    template <typename Test>
    static const Entry* FindIf(Test isWanted)
    {
        for (const Registered* listed : List()) {
            if (const auto* entry = static_cast<const Entry*>(listed); isWanted(*entry))
                return entry;
        }
        return nullptr;
    }

protected:
    explicit Registered(int order = 0) : m_order(order)
    {
        List().insert(std::ranges::upper_bound(List(), order, {}, &Registered::m_order), this);
    }
    ~Registered() { std::erase(List(), this); }

private:
    static std::vector<const Registered*>& List()
    {
        static std::vector<const Registered*> list;
        return list;
    }

    int m_order;
};
