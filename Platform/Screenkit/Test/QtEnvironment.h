#pragma once

#include <gtest/gtest.h>
#ifdef QT_WIDGETS_LIB
#include <QApplication>
using QtApplicationT = QApplication;
#else
#include <QGuiApplication>
using QtApplicationT = QGuiApplication;
#endif

// What Qt needs for painting, as long as tests run.
class QtEnvironmentC : public testing::Environment {
public:
    void SetUp() override { m_poApplication = std::make_unique<QtApplicationT>(m_iArguments, m_aszArguments); }
    void TearDown() override { m_poApplication.reset(); }

private:
    int m_iArguments = 1;
    char m_szName[5] = "test";
    char* m_aszArguments[2] = {m_szName, nullptr};
    std::unique_ptr<QtApplicationT> m_poApplication;
};
inline testing::Environment* const s_poQt = testing::AddGlobalTestEnvironment(new QtEnvironmentC);
