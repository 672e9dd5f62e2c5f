#pragma once

#include "Applications/Common/SurfacesVolumes/Kernel/Triangulation.h"

#include <filesystem>
#include <fstream>
#include <iomanip>
#include <random>
#include <unistd.h>

// On the grid, within a square of that side
inline std::vector<TRI::NodeC> MakeRandomPoints(std::size_t count, double side, unsigned seed)
{
    std::mt19937 random(seed);
    const auto next = [&](double range) {
        return TRI::RoundToGrid(std::uniform_real_distribution(0.0, range)(random));
    };
    std::vector<TRI::NodeC> points(count);
    for (auto& point : points)
        point = {next(side), next(side), next(10)};
    return points;
}

// Points as input for the program qdelaunay
class QdelaunayC {
public:
    explicit QdelaunayC(std::span<const TRI::NodeC> points)
    {
        std::ofstream file(m_strInput);
        file << "2\n" << points.size() << '\n' << std::fixed << std::setprecision(4);
        for (const auto& point : points)
            file << point.x << ' ' << point.y << '\n';
    }
    ~QdelaunayC()
    {
        std::filesystem::remove(m_strInput);
        std::filesystem::remove(m_strOutput);
    }

    bool Run() const { return std::system(("qdelaunay Qt i <" + m_strInput + " >" + m_strOutput).c_str()) == 0; }

    std::vector<TRI::TriangleT> GetTriangles() const
    {
        std::ifstream file(m_strOutput);
        std::size_t count = 0;
        file >> count;
        std::vector<TRI::TriangleT> triangles(count);
        for (auto& [a, b, c] : triangles)
            file >> a >> b >> c;
        return triangles;
    }

private:
    const std::string m_strInput = std::filesystem::temp_directory_path() / ("points-" + std::to_string(getpid()));
    const std::string m_strOutput = m_strInput + ".triangles";
};
