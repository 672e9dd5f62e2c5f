#pragma once

#include "Applications/Common/COGO/Inverse/CurrentPosition.h"
#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
// From one point to another. The results follow the two fields; STORE records them.
class InverseControllerC : public FunctionControllerC {
public:
    InverseControllerC() : InverseControllerC(false) {}

    // For INV of another function: it closes with CONT when it has stored.
    void CloseAfterStore() { m_bClosesAfterStore = true; }

    // Stored last
    const InverseT& GetInverse() const { return m_oInverse; }

protected:
    explicit InverseControllerC(bool usesCurrentPosition);

private:
    FieldsT GetFields() override;
    void Draw(DrawingC&) override;
    void BeginRecord() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;

    bool IsFromCurrent() const { return m_bUsesCurrentPosition && !m_bReverseDirection; }
    bool IsToCurrent() const { return m_bUsesCurrentPosition && m_bReverseDirection; }
    PositionC GetFrom() const { return IsFromCurrent() ? m_oCurrent.Get() : GetPosition(m_oFrom); }
    PositionC GetTo() const { return IsToCurrent() ? m_oCurrent.Get() : GetPosition(m_oTo); }
    InverseT Calculate() const;
    InverseT FollowInput();

    const bool m_bUsesCurrentPosition;
    bool m_bReverseDirection = false;
    bool m_bClosesAfterStore = false;
    bool m_bMissingFileTold = false;
    PointRefT m_oFrom;
    PointRefT m_oTo;
    InverseT m_oInverse;
    CurrentPositionC m_oCurrent{[this] { Refresh(); }};
};

// One end is where the rover is; REV makes it the other one.
class InversePtCurrPosControllerC : public InverseControllerC {
public:
    InversePtCurrPosControllerC() : InverseControllerC(true) {}
};
} // namespace COG
