#pragma once

#include "Applications/WMX/Brinmor/LinkMessages.h"

// Messages on a line that carries bytes only, without the instrument's own frames.
namespace BMR {
// The application that the message goes to
std::uint16_t GetEnvelopeAddress(const ComProtocolC&);

std::string GetLB2MessageBlock(const ComProtocolC&);
std::string CreateLB2Ping();

// None: damaged, or not for rover or station
std::optional<ComProtocolC> CreateFromLB2(std::string_view envelope);
} // namespace BMR
