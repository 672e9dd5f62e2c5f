#include "Baselink/Loader.h"

#include <cppunit/TestFixture.h>
#include <cppunit/extensions/HelperMacros.h>

// Whether the program finds what belongs to it.
class Installation : public CppUnit::TestFixture {
    CPPUNIT_TEST_SUITE(Installation);
    CPPUNIT_TEST(FindsTheSystemsTexts);
    CPPUNIT_TEST(FindsTheTextsOfTheApplications);
    CPPUNIT_TEST_SUITE_END();

public:
    void FindsTheSystemsTexts() { CPPUNIT_ASSERT(LOD::LNG::LangManagerC::getToken(0, 4000) == L"Auto Position"); }

    void FindsTheTextsOfTheApplications() { CPPUNIT_ASSERT(LOD::LNG::LangManagerC::hasToken(10005, 1)); }
};

CPPUNIT_TEST_SUITE_REGISTRATION(Installation);
