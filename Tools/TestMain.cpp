#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

// The start of a test program. By hand it runs as with ctest: without a display, and far from the user's own data.
int main(int argc, char* argv[])
{
    const std::string data = std::getenv("XDG_DATA_HOME") ? std::getenv("XDG_DATA_HOME") : "";
    if (data.find("/TestData/") == data.npos) {
        auto program = std::filesystem::read_symlink("/proc/self/exe").string();
        auto folder = TEST_DATA + std::filesystem::path(program).filename().string();
        std::string fresh = FRESH;
        std::vector<char*> words{fresh.data(), folder.data(), program.data()};
        words.insert(words.end(), argv + 1, argv + argc + 1);
        ::execv(FRESH, words.data());
        std::perror(FRESH);
        return EXIT_FAILURE;
    }
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
