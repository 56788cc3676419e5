/*
 * Holds the event records that move, shake, limit or switch the camera. They are plain data: the
 * order of each FIELDS list is also the order of the values in a command string, after those of
 * the base class. Adding a field anywhere but at the end therefore shifts the meaning of existing
 * commands.
 */
#pragma once

#include "actionevent/BaseEventParameter.h"
#include "core/SortUtility.h"
#include "engine/math/Matrix.h"

namespace morvane {

// What happens to a camera motion that is already playing.
enum class ECameraCurveType : uint8_t { StopAll = 0, StopCurrent = 1, WaitTime = 2, CurrentEndPlay = 3 };

struct CameraShakeParameter : BaseEventParameter {
    EVENT(CameraShakeParameter, CameraShake)

    Vector3 intense, hertz;
    float shake_duration = 0;
    SharedCurve damping;
    // The two vectors and the duration take seven comma-separated values; damping is a single
    // value with its keys inside.
    FIELDS(intense, hertz, shake_duration, damping)
};

struct CameraCloseUpEventParameter : BaseEventParameter {
    EVENT(CameraCloseUpEventParameter, CameraCloseUp)

    Vector3 parameter, lookat, translate;
    float fov = 0;
    FIELDS(parameter, lookat, translate, fov)
};

struct CameraEventParameter : BaseEventParameter {
    EVENT(CameraEventParameter, CameraEvent)

    float distance = 0, fov = 0;
    Vector3 eulerAngle, lookOffset, transOffset;
    float fLerp = 0;
    int32_t level = 0;
    FIELDS(distance, fov, eulerAngle, lookOffset, transOffset, fLerp, level)
};

// Limits components of the camera's pose: values[i] holds the minimum and maximum for flags[i].
struct CameraZoomLockEventParameter : BaseEventParameter {
    EVENT(CameraZoomLockEventParameter, CameraZoomLock)

    std::vector<uint8_t> flags;
    std::vector<Vector2> values;
    bool bApplay = false;
    // Lists start with their count: "2,1,4,2,0,5,10,60" gives the flags 1 and 4 with the ranges 0
    // to 5 and 10 to 60. A command that ends before flags is refused, but one that ends after them
    // is accepted with no values, so IsValid has to be asked before use.
    FIELDS(Required(flags), values, bApplay)

    bool IsValid() const { return !flags.empty() && flags.size() == values.size(); }
};

struct CameraCurveEventParameter : BaseEventParameter {
    EVENT(CameraCurveEventParameter, CameraCurve)

    SharedCurve PositionX, PositionY, PositionZ, LookAtX, LookAtY, LookAtZ;
    bool bUseFov = false;
    SharedCurve Fov;
    bool bAbs = false;
    ECameraCurveType playType = ECameraCurveType::StopAll;
    // Each curve is one value of the command, and an empty value leaves that curve null.
    FIELDS(PositionX, PositionY, PositionZ, LookAtX, LookAtY, LookAtZ, bUseFov, Fov, bAbs, playType)
};

struct CameraToggleEventParameter : BaseEventParameter {
    EVENT(CameraToggleEventParameter, CameraToggle)

    enum class EToggle : uint8_t { Enable = 0, Disable = 1, Open = 2, Close = 3, Active = 4, UnActive = 5 };

    EToggle toggle = EToggle::Enable;
    FIELDS(toggle)
};

// A key of a camera spline.
struct CurveData {
    // Bits to be combined: Position and Fov together are 5.
    enum EUsedFlag : uint16_t { Position = 1, Rotation = 2, Fov = 4, LookAt = 8 };

    float time = 0;
    Vector3 position, inTan, outTan;
    // Text and XML give Euler angles, which CameraKeyText::Fill converts.
    Quaternion rotation;
    // Text and XML keys have no value for it, so it gets its default there.
    Vector3 lookat;
    float fov = 0;
    FIELDS(time, position, inTan, outTan, rotation, lookat, fov)

    void Read(BinaryUtil& reader);
    int CompareTo(int, const CurveData& other) const { return SortUtility::Order(time, other.time); }
};

struct CameraSplineEventParameter : BaseEventParameter {
    EVENT(CameraSplineEventParameter, CameraSpline)

    enum class EType : int32_t { ModeSet = 0, LockSet = 1, Offset = 2 };

    // In a command each key is one value of 14 numbers joined by '@'. A key with another count is
    // left out of the list.
    std::vector<CurveData> KeyFrames;
    uint16_t useFlags = 0; // CurveData::EUsedFlag
    EType splineType = EType::Offset;
    ECameraCurveType playType = ECameraCurveType::StopAll;
    float playSpeed = 1;
    FIELDS(KeyFrames, useFlags, splineType, playType, playSpeed)
};

struct CameraOffsetEventParameter : BaseEventParameter {
    EVENT(CameraOffsetEventParameter, CameraOffset)

    uint16_t useBit = 0;
    float distance = 0, fov = 0, yaw = 0, pitch = 0, roll = 0;
    Vector3 lookOffset;
    bool bAmount = false;
    float fLerp = 0;
    bool pingpong = true;
    bool force = false;
    // A command may stop after any of these values. The rest keep their defaults, so pingpong
    // stays true unless it is given.
    FIELDS(useBit, distance, fov, yaw, pitch, roll, lookOffset, bAmount, fLerp, pingpong, force)
};

}
