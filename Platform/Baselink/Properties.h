#pragma once

namespace CCF {
// What an instrument is or has, for HasProperty
enum PropertyT : unsigned long {
    PROP_LOG_FILES = 106,       // applications write them
    PROP_BASIC_COGO = 109,      // coordinate geometry without traverse and area division
    PROP_SIMPLE_COGO = 200,     // coordinate geometry with fewer methods, tools and settings
    PROP_REMOTE = 202,          // the sensor is a remote instrument
    PROP_SENSOR_BOARD = 203,    // motor assistance, preferential battery, firmware check
    PROP_NO_ACCESSORIES = 207,  // no GNSS accessory, no remote-control unit
    PROP_NO_APPLICATIONS = 208, // sensor and display functions only
    PROP_NO_SEARCH_UNIT = 209,
    PROP_NO_ANTENNA = 212, // edition without GNSS antenna and automatic scale
    PROP_NO_GNSS_ENGINE = 213,
    PROP_ROAD_EDITION = 214,
    PROP_COORD_SYSTEMS = 215, // they can be chosen on the screens
    PROP_NO_GNSS = 217,
    PROP_ALWAYS_LIT = 3, // the screen has a brightness, and no contrast or heating
    PROP_ETHERNET = 1001,
    PROP_EVENT_INPUT = 1005,
    PROP_EXTENDED_QUORIX = 1025,
    PROP_INTERNET = 1033,
    PROP_EXTENDED_ZOD = 1035,
    PROP_PPS = 1036,
    PROP_LOCK = 1061,
    PROP_LOCK_WITH_ANTENNA = 1062,
    PROP_DISTANCE_METER = 1066,
    PROP_LIMITED_VERTICAL = 1067,
    PROP_GPS_POWER_OFF = 2002,
    PROP_SYNC_TRACKING = 2003,
    PROP_AVERAGE = 2004,
    PROP_PRECISE = 2007,
    PROP_AUTOMATIC_SEARCH = 2009,
    PROP_ONE_EDM_SETTING = 2016, // the station setup has none of its own
    PROP_HELMERT_RESECTION = 2018,
    PROP_LOCAL_RESECTION = 2019,
    PROP_KNOWN_BACKSIGHT = 2020,
    PROP_ORI_HEIGHT_TRANSFER = 2021,
    PROP_RESECTION = 2022,
    PROP_GPS_RTK = 2023,
    PROP_EXPORT_JOB = 2024,
    PROP_QUORIX = 2025,
    PROP_TLK = 2026,
    PROP_QZF_OUTPUT = 2027,
    PROP_FIXED_COMMAND_PORT = 2028, // remote commands are always on port 1
    PROP_FIXPOINT_JOB = 2029,
    PROP_REFLECTOR_MANAGEMENT = 2041,
    PROP_ANGLES_ONLY = 2044,
    PROP_TURN_TO_MAP_POINT = 2045,
};
} // namespace CCF
