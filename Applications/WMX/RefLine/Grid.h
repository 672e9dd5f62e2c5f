#pragma once

namespace REF {
enum class GridNextLineT : unsigned short { AtBegin = 0, AtLastPoint = 1 };
enum class GridPtIdT : unsigned short { Position = 0, Running = 1 };

struct GridT {
    double begin = 0;
    double stepAlong = 10;
    double stepAcross = 10;
    GridNextLineT nextLine = GridNextLineT::AtLastPoint;
    GridPtIdT pointId = GridPtIdT::Position;
};

// The way through a grid, line by line. It has no end.
class GridWalkC {
public:
    explicit GridWalkC(const GridT& grid) : m_oGrid(grid) {}

    double GetAlong() const { return m_oGrid.begin + m_oGrid.stepAlong * m_iAlong; }
    double GetAcross() const { return m_iAcross == 0 ? 0 : m_oGrid.stepAcross * m_iAcross; }

    void GoToNextPoint(bool isStored)
    {
        if (isStored)
            m_iLastStored = m_iAlong;
        m_iAlong += m_iStep;
    }

    // At its begin; or beside the point stored last, and the other way
    void GoToNextLine()
    {
        const bool turns = m_oGrid.nextLine == GridNextLineT::AtLastPoint;
        ++m_iAcross;
        m_iAlong = turns ? m_iLastStored : 0;
        m_iStep = turns ? -m_iStep : m_iStep;
    }

private:
    GridT m_oGrid;
    int m_iAlong = 0;
    int m_iAcross = 0;
    int m_iStep = 1;
    int m_iLastStored = 0;
};
} // namespace REF
