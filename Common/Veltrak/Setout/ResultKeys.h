#pragma once

#include "Common/Veltrak/Records/Record.h"
#include "Common/Veltrak/Setout/SetoutModel.h"

namespace VK {
// A key of a record, and the set-out value that goes into it: a text, a number, or the number of a chainage
class ResultKeyC {
public:
    ResultKeyC(RecordC::TextT& key, long id)
        : m_fnPut([&key, id](RecordC& record, const SetoutModelC& values) { record.Put(key, values.GetStr(id)); })
    {}

    template <class Key>
    ResultKeyC(Key& key, long id)
        : m_fnPut([&key, id](RecordC& record, const SetoutModelC& values) {
              record.Put(key, values.GetDouble(id));
              record.Put(key, values.GetChainage(id).GetChainage());
          })
    {}

    void Put(RecordC& record, const SetoutModelC& values) const { m_fnPut(record, values); }

private:
    std::function<void(RecordC&, const SetoutModelC&)> m_fnPut;
};

// An empty value leaves no key.
inline void PutValues(RecordC& record, const SetoutModelC& values, std::initializer_list<ResultKeyC> keys)
{
    for (const ResultKeyC& key : keys)
        key.Put(record, values);
}
} // namespace VK
