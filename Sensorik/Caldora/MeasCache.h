#pragma once

#include "Baselink/ReturnCode.h"
#include "Sensorik/Common/SensorTypes.h"

#include <chrono>
#include <deque>
#include <functional>
#include <mutex>

namespace TMC {
// The last records that were read, so that several readers of one handle cause one remote call.
class MeasCacheC {
public:
    using DataT = TMC_INTERFACE_MEASURMENT_DATA;

    // fnFetch reads the record from the board. The handle of the newest record is always fetched.
    RetCodeT get(bool bRunning, std::uint16_t unHandle, DataT&, const std::function<RetCodeT(DataT&)>& fnFetch);

    // When the board may have changed its records.
    void clear();
    template <class Result>
    Result changedBy(Result oOfOperation)
    {
        clear();
        return oOfOperation;
    }

private:
    struct EntryT {
        bool bRunning;
        std::uint16_t unHandle;
        std::chrono::steady_clock::time_point oRead;
        DataT oData;
    };

    std::mutex m_oMutex;
    std::deque<EntryT> m_oEntries;
    unsigned m_uiClearings = 0;
};
} // namespace TMC
