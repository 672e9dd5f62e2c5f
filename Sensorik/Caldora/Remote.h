#pragma once

#include "Sensorik/Caldora/CorbaCmdIf.h"
#include "Sensorik/Caldora/Wire.h"
#include "Toolbox/Log.h"

#include <optional>

namespace CMH {
// One operation of an object of the board, called with the arguments of the sensor interface. Those that it fills stay
// as they are unless the whole answer has come and can be believed.
template <class Interface, class Result, class... Parameters>
class OperationC {
public:
    using StubT = std::remove_pointer_t<typename Interface::_ptr_type>;
    using AnswerT = std::conditional_t<std::is_void_v<Result>, bool, Result>;

    OperationC(CorbaCmdIfC& oBoard, Result (StubT::*pfnOperation)(Parameters...), std::source_location oPlace)
        : m_oBoard(oBoard), m_pfnOperation(pfnOperation), m_oPlace(oPlace)
    {}

    // The board's result; without one RC_NOT_AVAILABLE, false or 0.
    AnswerT operator()(auto&&... arguments) const { return Try(arguments...).value_or(Code(CPI::RC_NOT_AVAILABLE)); }

    // Nothing without a connection or when the call fails. RC_INVALID_VALUE for arguments that cannot be sent,
    // RC_FAILED for a success with values that cannot be believed; false or 0 where the result is no return code.
    template <class... Ours>
    std::optional<AnswerT> Try(Ours&&... arguments) const
    {
        return Call(ArgumentC<Parameters, std::remove_reference_t<Ours>>(arguments)...);
    }

    // For a result that is an enumeration from 0 to eLast.
    template <class Enumeration>
    Enumeration UpTo(Enumeration eLast, Enumeration eElse, auto&&... arguments) const
    {
        const auto oAnswer = Try(arguments...);
        return oAnswer && *oAnswer <= eLast ? static_cast<Enumeration>(*oAnswer) : eElse;
    }

private:
    static AnswerT Code(RetCodeT lCode)
    {
        if constexpr (std::is_same_v<AnswerT, RetCodeT>)
            return lCode;
        return {};
    }

    std::optional<AnswerT> Call(auto&&... arguments) const
    {
        if (!(arguments.Pack() && ...))
            return Code(CPI::RC_INVALID_VALUE);
        AnswerT answer{};
        const auto Send = [&](CORBA::Object_ptr poObject) {
            auto& oStub = dynamic_cast<StubT&>(*poObject);
            if constexpr (std::is_void_v<Result>)
                (oStub.*m_pfnOperation)(arguments.Get()...);
            else
                answer = (oStub.*m_pfnOperation)(arguments.Get()...);
        };
        if (!m_oBoard.invoke(Interface::_PD_repoId, Send, m_oPlace))
            return std::nullopt;
        if ((arguments.Unpack() && ...)) {
            (arguments.Hand(), ...);
            return answer;
        }
        UTL::LogManagementC::Log(m_oPlace.file_name(), m_oPlace.line(), UTL::LL_DEBUG, "Impossible answer refused\n");
        return Code(answer == AnswerT() ? CPI::RC_FAILED : static_cast<RetCodeT>(answer));
    }

    CorbaCmdIfC& m_oBoard;
    Result (StubT::*m_pfnOperation)(Parameters...);
    std::source_location m_oPlace;
};

// Base of what speaks to one object of the board: `Remote(&Stub::setStation)(oStation)`.
template <class Interface>
class ProxyC {
public:
    using Stub = std::remove_pointer_t<typename Interface::_ptr_type>;

    explicit ProxyC(CorbaCmdIfC& oBoard) : m_oBoard(oBoard) {}

    template <class Result, class... Parameters>
    auto Remote(Result (Stub::*pfnOperation)(Parameters...),
                std::source_location oPlace = std::source_location::current()) const
    {
        return OperationC<Interface, Result, Parameters...>(m_oBoard, pfnOperation, oPlace);
    }

private:
    CorbaCmdIfC& m_oBoard;
};
} // namespace CMH
