#pragma once

// The texts of the tokens 4000 to 9687 one after the other, each ended by a zero.
extern const char16_t TEXT_TABLE[];
// Tokens that a language manager may load first, ended by 0.
extern const unsigned short PRELOAD_TOKENS[];
