#pragma once

#include "Baselink/Registry.h"
#include "BoardServerPath.h"
#include "Sensorik/Common/Test/ReservedPort.h"

#include <csignal>
#include <cstdio>
#include <spawn.h>
#include <stdexcept>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

// The server board.py in a process of its own, on ports of its own.
class BoardServerC {
public:
    ~BoardServerC() { Kill(); }

    // Into the simulator's settings.
    void Announce(unsigned long ulTimeLimit = 60000) const
    {
        auto& oSettings = BSS::UTI::RegistryC::Instance();
        oSettings.SetDword("SensorBoard", "Port", m_oPort.Number());
        oSettings.SetDword("SensorBoard", "CallbackPort", m_oCallbackPort.Number());
        oSettings.SetDword("SensorBoard", "TimeLimit", ulTimeLimit);
    }

    // The statement is run before it listens.
    void Start(const std::string& strStatement = "")
    {
        int aiEnds[2];
        ::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, aiEnds);
        posix_spawn_file_actions_t oFiles;
        ::posix_spawn_file_actions_init(&oFiles);
        ::posix_spawn_file_actions_adddup2(&oFiles, aiEnds[1], STDIN_FILENO);
        ::posix_spawn_file_actions_adddup2(&oFiles, aiEnds[1], STDOUT_FILENO);
        std::string astrWords[] = {
            PYTHON,      "-B", BOARD_SERVER, std::to_string(m_oPort.Number()), std::to_string(m_oCallbackPort.Number()),
            strStatement};
        std::vector<char*> vecWords;
        for (std::string& str : astrWords)
            vecWords.push_back(str.data());
        vecWords.push_back(nullptr);
        ::posix_spawn(&m_iProcess, PYTHON, &oFiles, nullptr, vecWords.data(), environ);
        ::posix_spawn_file_actions_destroy(&oFiles);
        ::close(aiEnds[1]);
        m_poLine = ::fdopen(aiEnds[0], "r");
        ReadLine();
    }

    void Kill()
    {
        if (m_iProcess == 0)
            return;
        ::kill(m_iProcess, SIGKILL);
        ::waitpid(std::exchange(m_iProcess, 0), nullptr, 0);
        std::fclose(m_poLine);
    }

    // The value of an expression.
    std::string operator()(const std::string& strExpression)
    {
        const std::string strLine = strExpression + "\n";
        ::send(::fileno(m_poLine), strLine.data(), strLine.size(), MSG_NOSIGNAL);
        return ReadLine();
    }

    const ReservedPortC m_oPort, m_oCallbackPort;

private:
    std::string ReadLine()
    {
        std::string strLine;
        for (int i; (i = std::fgetc(m_poLine)) != '\n'; strLine += static_cast<char>(i))
            if (i == EOF)
                throw std::runtime_error("the board has ended");
        return strLine;
    }

    pid_t m_iProcess = 0;
    std::FILE* m_poLine = nullptr;
};
