#pragma once

#include "Baselink/Files/File.h"
#include "Common/Converters/Test/TestJobs.h"

#include <clocale>
#include <gmock/gmock.h>

// Programs made elsewhere, for the tests of the exchange formats
namespace TestReaders {
using LinesT = std::vector<std::string>;

// What it prints. Throws when it fails or is missing.
inline LinesT Execute(const std::string& command)
{
    if (std::system((command + " > printed.txt").c_str()) != 0)
        throw std::runtime_error("This has failed: " + command);
    LinesT lines;
    std::ifstream printed("printed.txt");
    for (std::string line; std::getline(printed, line);)
        lines.push_back(line);
    return lines;
}

// A script that lies beside the test program
inline LinesT Python(const std::string& script, const std::string& arguments = {})
{
    const auto path = std::filesystem::read_symlink("/proc/self/exe").replace_filename(script);
    return Execute("/usr/bin/python3 -B '" + path.string() + "' " + arguments);
}

// See readers.py.
inline LinesT Read(const std::string& files)
{
    return Python("readers.py", files);
}

inline std::string Load(const std::filesystem::path& file)
{
    std::string bytes;
    BSS::BIO::LoadFile(file, bytes);
    return bytes;
}

// While it lives, the C library and streams write numbers as in Germany.
class DecimalCommaC {
public:
    DecimalCommaC()
    {
        Execute("localedef -i de_DE -f ISO-8859-1 ./comma");
        setenv("LOCPATH", std::filesystem::current_path().c_str(), 1);
        if (!std::setlocale(LC_NUMERIC, "comma"))
            throw std::runtime_error("There is no locale with a decimal comma.");
        unsetenv("LOCPATH");
        std::locale::global(std::locale(std::locale::classic(), new PunctuationT));
    }
    ~DecimalCommaC() { std::locale::global(std::locale::classic()); }

private:
    struct PunctuationT : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
};

// The code that the work ends with; 0: it ends well
inline long GetFailure(const std::function<void()>& work)
{
    try {
        work();
        return 0;
    } catch (const EXP::FailureT& failure) {
        return failure.code;
    }
}
} // namespace TestReaders
