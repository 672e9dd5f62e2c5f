#pragma once

// The numbers by which the parts of the road application and its variants know each other
namespace VK {
constexpr unsigned long APPL_Road = 10040; // started by CMD::Engineering
constexpr unsigned long APPL_Tunnel = 10130;
constexpr unsigned long APPL_Rail = 12050;

// The road's set-out types. Those of all variants stake from 1 to 500 and check from 501 to 1000.
enum SetoutTypeT : long {
    ST_None = 0,
    ST_StakeStringline = 1,
    ST_StakeSlope = 2,
    ST_StakeXSlope = 3,
    ST_StakeManualSlope = 4,
    ST_StakeCrown = 5,
    ST_StakeLayer = 6,
    ST_StakeIndivStringline = 7,
    ST_CheckStringline = 501,
    ST_CheckSlope = 502,
    ST_CheckXSlope = 503,
    ST_CheckManualSlope = 504,
    ST_CheckCrown = 505,
    ST_CheckLayer = 506,
    ST_CheckDtm = 507,
    ST_CheckIndivStringline = 508
};

constexpr bool IsCheckType(long setoutType)
{
    return setoutType > 500 && setoutType <= 1000;
}

// What a stake type of the road and its check type both work on
enum class ObjectKindT { Stringline, Slope, XSlope, ManualSlope, Crown, Layer, IndivStringline, Dtm, None };

constexpr ObjectKindT GetObjectKind(long setoutType)
{
    if (setoutType == ST_CheckDtm)
        return ObjectKindT::Dtm;
    if (setoutType == ST_CheckIndivStringline)
        return ObjectKindT::IndivStringline;
    const long stakeType = IsCheckType(setoutType) ? setoutType - 500 : setoutType;
    const bool isRoad = stakeType >= ST_StakeStringline && stakeType <= ST_StakeIndivStringline;
    return isRoad ? static_cast<ObjectKindT>(stakeType - ST_StakeStringline) : ObjectKindT::None;
}

enum ModelIdT : unsigned long {
    MODEL_Road = 1,
    MODEL_ProjectConfig = 2,
    MODEL_RoadConfig = 3,
    MODEL_ObjectWizard = 4,
    MODEL_LayerInfo = 5
};

enum ControllerIdT : unsigned short {
    CTL_Measure = 2000,
    CTL_RoadConfig = 2001,
    CTL_ProjectConfig = 2002,
    CTL_Extras = 2003,
    CTL_EditMask = 2004,
    CTL_ConfigMenu = 2005,
    CTL_Begin = 2006,
    CTL_Setup = 2007,
    CTL_ProjectList = 2008,
    CTL_EditProject = 2009,
    CTL_SetoutSlope = 2010,
    CTL_ManualSlope = 2011,
    CTL_PositMenu = 2013,
    CTL_Posit = 2014,
    CTL_ObjectWizard = 2015,
    CTL_Average = 2016,
    CTL_TaskList = 2018,
    CTL_Methods = 2019,
    CTL_SelectElement = 2020,
    CTL_SelectSecondLine = 2021,
    CTL_Define = 2022,
    CTL_NewProject = 2023,
    CTL_RoadData = 2024,
    CTL_EditData = 2025,
    CTL_ViewData = 2026,
    CTL_ViewSegment = 2027
};

// Close codes beside CONT, ESC and QUIT. The last: what is set out is gone
enum CloseCodeT : long { EC_Resume = 1000, EC_WizardFinished = 1001, EC_DesignGone = 1002 };

// Dialogs and pages whose title and help the variant chooses
enum PanelIdT : long {
    PANEL_WizardStart = 1,
    PANEL_WizardView = 2,
    PANEL_WizardSelect = 3,
    PANEL_WizardMap = 4,
    PANEL_LineList = 5,
    PANEL_WizardDefine = 6,
    PANEL_WizardSlope = 7,
    PANEL_ShiftHoriz = 8,
    PANEL_ShiftVert = 9,
    PANEL_ProjectConfig = 10,
    PANEL_ProjectGeneral = 11,
    PANEL_ProjectPosit = 12,
    PANEL_RoadConfig = 13,
    PANEL_ConfigGeneral = 14,
    PANEL_ConfigCheck = 15,
    PANEL_ConfigInfo = 16,
    PANEL_ConfigLog = 17,
    PANEL_Measure = 18,
    PANEL_ConfigMenu = 19,
    PANEL_EditMask = 20,
    PANEL_ChangeElement = 21,
    PANEL_DtmHeights = 22,
    PANEL_MapSelect = 23,
    PANEL_PositMenu = 24,
    PANEL_Scope = 25,
    PANEL_ProjectList = 26,
    PANEL_ProjectPage = 27,
    PANEL_ProjectJobs = 28,
    PANEL_ManualSlope = 29,
    PANEL_SurfacePeg = 30,
    PANEL_MeasGeneral = 31,
    PANEL_MeasStake = 32,
    PANEL_MeasInfo = 33,
    PANEL_MeasPlot = 34,
    PANEL_MeasMask = 35,
    PANEL_CurrentSlope = 36,
    PANEL_ReferenceShift = 37,
    PANEL_Box = 38,
    PANEL_TaskList = 39,
    PANEL_LayerInfo = 40,
    PANEL_ReferenceShiftPlot = 41,
    PANEL_Methods = 42,
    PANEL_Define = 43,
    PANEL_ElementList = 44,
    PANEL_ElementPlot = 45,
    PANEL_ElementMap = 46,
    PANEL_ElementSelection = 47,
    PANEL_DesignJobs = 54,
    PANEL_Tangent = 56
};

// Events on the subjects of the models. A set-out model also announces a single value by its number.
enum EventT : unsigned short {
    EV_AllValues = 5001,
    EV_ResetResults = 5002,
    EV_Recalculate = 5005,
    EV_Reevaluate = 5006,

    // Of the project settings
    EV_LinesExpanded = 5008,
    EV_DisplayMask = 5009,
    EV_ChainageFormat = 5013,
    EV_PegDistance = 5014,
    EV_SlopeFormat = 5019,
    EV_XSlopeFormat = 5020,
    EV_SlopeSigns = 5021,
    EV_AutoPosition = 5022,
    EV_RoadScale = 5025,

    // Of the road settings
    EV_Orientation = 5010,
    EV_StakeMode = 5011,
    EV_KnownPoint = 5012,
    EV_Guidance = 5015,
    EV_Plot = 5017,
    EV_BeepNearPoint = 5018,
    EV_OffsetRange = 5023,
    EV_OffsetDirection = 5024,

    // Of an information page; datum: its set-out type
    EV_InfoMaskStored = 5016,

    // Of the task: its layers and terrain models are others, as their jobs have them now
    EV_DesignReloaded = 5026
};

// Archives in the configuration set. An information page has its set-out type as key.
enum ArchiveKeyT : unsigned long {
    KEY_ProjectConfig = 8,
    KEY_RoadConfig = 9,
    KEY_SetoutKind = 11,
    KEY_StakeMethod = 12,
    KEY_CheckMethod = 13,
    KEY_HingeMode = 14,
    KEY_ShiftDirection = 15,
    KEY_Methods = 16,
    KEY_ElementPage = 17,
    KEY_Variant = 18,
    KEY_Mode = 19,
    KEY_ElementColumns = 20,
    KEY_TaskOrder = 21,
    KEY_ProjectOrder = 22
};

enum JobSubKindT : long { JOB_Points = 0, JOB_Road = 1, JOB_Project = 6, JOB_Dtm = 7 };
} // namespace VK
