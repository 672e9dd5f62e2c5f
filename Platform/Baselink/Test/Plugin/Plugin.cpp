// An application and a text module for the loader's test.
#include <cstdint>

extern "C" long Start10010(int a, int b)
{
    return a * 100 + b;
}

extern "C" const char16_t* getToken(std::uint32_t ulToken)
{
    return ulToken == 4000 ? u"Auto Position" : u"xx";
}
