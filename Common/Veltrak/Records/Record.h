#pragma once

#include "Common/RCL/Chainage.h"
#include "Jobstore/DbRecord.h"

namespace VK {
// Base of the road application's records. Results are written with Put, so that a missing value leaves no key.
class RecordC : public ODM::DbRecordC {
public:
    using DbRecordC::DbRecordC;

    template <class Key>
    void Put(Key& key, const RCL::DoubleC& value)
    {
        if (value.IsValid() && Carries(&key))
            key = static_cast<typename Key::ValueT>(value.GetDbl());
    }

    void Put(TextT& key, const StringC& text)
    {
        if (!text.empty() && Carries(&key))
            key = text;
    }

    // False for a key that is left out
    bool Carries(const void* key) const { return std::ranges::find(m_apoLeftOut, key) == m_apoLeftOut.end(); }

protected:
    // Keys of the base that this record does not have
    template <class... Keys>
    void LeaveOut(const Keys&... keys)
    {
        m_apoLeftOut = {&keys...};
    }

    // A chainage in two keys. No value is stored as NaN.
    class ChainageT {
    public:
        ChainageT(DbRecordC* record, const char* value, const char* scope)
            : m_oValue(record, value, GMP::GetQuietNAN4Double()), m_oScope(record, scope, RCL::ChainageC::NO_SCOPE)
        {}

        RCL::ChainageC Get() const
        {
            RCL::ChainageC chainage(m_oValue.Get());
            if (chainage.IsChainageValid())
                chainage.SetScopeId(m_oScope);
            return chainage;
        }

        void operator=(const RCL::ChainageC& chainage)
        {
            m_oValue = chainage.GetChainage().GetDbl();
            m_oScope = chainage.IsValid() ? chainage.GetScopeId() : RCL::ChainageC::NO_SCOPE;
        }

    private:
        LengthT m_oValue;
        KeyT<unsigned short> m_oScope;
    };

private:
    std::vector<const void*> m_apoLeftOut;
};
} // namespace VK
