#pragma once

#include <cstddef>
#include <vector>

namespace RCL {
// The list in which objects cross the library's interface. An index past the end answers false and changes nothing.
template <class T>
class CollectionC {
public:
    virtual ~CollectionC() = default;
    virtual void RemoveAll() { m_aItems.clear(); }
    virtual bool IsEmpty() const { return m_aItems.empty(); }
    virtual unsigned GetCount() const { return static_cast<unsigned>(m_aItems.size()); }
    virtual bool GetAt(unsigned index, T& item) const
    {
        if (index >= m_aItems.size())
            return false;
        item = m_aItems[index];
        return true;
    }
    virtual void Add(const T& item) { m_aItems.push_back(item); }

    // Before the item at the index; at the end use Add.
    virtual bool InsertAt(unsigned index, const T& item)
    {
        if (index >= m_aItems.size())
            return false;
        m_aItems.insert(m_aItems.begin() + index, item);
        return true;
    }
    virtual bool RemoveAt(unsigned index)
    {
        if (index >= m_aItems.size())
            return false;
        m_aItems.erase(m_aItems.begin() + index);
        return true;
    }

    auto begin() const { return m_aItems.begin(); }
    auto end() const { return m_aItems.end(); }
    const T& operator[](std::size_t index) const { return m_aItems[index]; }

private:
    std::vector<T> m_aItems;
};
} // namespace RCL
