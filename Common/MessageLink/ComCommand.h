#pragma once

#include "Common/MessageLink/ComProtocol.h"

#include <functional>

namespace MLK {
// What a command's handler answers
struct ReplyT {
    ReplyT(std::optional<ComProtocolC> answer, std::function<void()> then = {})
        : answer(std::move(answer)), then(std::move(then))
    {}
    ReplyT(const ComProtocolC& answer) : answer(answer) {}

    // None: it is sent later
    std::optional<ComProtocolC> answer;

    // What takes time or may show a message, once the answer is on its way
    std::function<void()> then;
};

// A set of states, as bits
constexpr unsigned In(auto... states)
{
    return ((1U << static_cast<unsigned>(states)) | ...);
}
inline constexpr unsigned ALWAYS = ~0U;

// A row of an interpreter's table of commands. The handler is a member that takes the request and its items. A rule
// with an operation `Allows` looks at these first.
template <class Interpreter, class Rule>
struct CommandT {
    template <class... Items, class Handler>
    CommandT(const MessageT<Items...>& message, unsigned states, Handler handler, Rule rule)
        : id(message.id),
          name(message.name),
          states(states),
          rule(rule),
          run([=](Interpreter& self, const ComProtocolC& request) {
              const auto items = message.Unpack(request);
              const auto call = [&](const auto&... item) -> std::optional<ReplyT> {
                  if constexpr (requires { rule.Allows(item...); }) {
                      if (!rule.Allows(item...))
                          return std::nullopt;
                  }
                  return (self.*handler)(request, item...);
              };
              return items ? std::apply(call, *items) : std::nullopt;
          })
    {}

    std::uint16_t id;
    const char* name;

    // In which it is allowed
    unsigned states;

    // What else the interpreter checks
    Rule rule;

    // None: the items cannot be read, or are not allowed
    std::function<std::optional<ReplyT>(Interpreter&, const ComProtocolC&)> run;
};
} // namespace MLK
