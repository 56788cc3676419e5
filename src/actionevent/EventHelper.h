#pragma once

#include "actionevent/ActionStatePropertyData.h"
#include "actionevent/CameraEvents.h"
#include "actionevent/SpawnSplineData.h"
#include "actionevent/TriggerEvents.h"

#include <optional>

namespace morvane {

// Reads event records from command strings and XML, by their field lists.
//
// A command string holds the values in order, separated by commas. It may end early, and a malformed number ends it
// too: the remaining fields keep their defaults. The base class's values are required. A vector takes one value for
// each axis, and a list begins with its count. These types are packed into one value:
//     a curve              1@0@0@0.33@0@0.33@0|2@5@...       time, value, in tangent and weight, out likewise, mode
//                          65538#1@0@...                     with wrap modes; the high half is the post-wrap mode
//     a camera key         time@position@inTan@outTan@eulerAngle@fov                        14 numbers
//     an actor's motion    bUseFrame/bUseEnd/path/bUseHorSpeed/.../fToFraction/propertyFlags
//     a spawned flight     startAction/loopAction/endAction/path/speedCurve
// The keys of a path are separated by "|", and their numbers by "@", in the order of their fields.
//
// In XML a field is an attribute of its name, a vector "x,y,z" and a list a child element of its name. Curves and paths
// have no such form.
namespace EventHelper {

// Return false if the input is not a record of the event's class; the event is then partly read.
[[nodiscard]] bool ReadCommand(std::string_view strCmd, BaseEventParameter& event);
[[nodiscard]] bool ReadXml(const pugi::xml_node& xml, BaseEventParameter& event);

// Returns a null curve for an empty string, and no value if a key holds a malformed number.
[[nodiscard]] std::optional<SharedCurve> ReadCurve(std::string_view strData);

// The other packed values. Each resets its result first, and returns false or an empty list for a malformed layout.
[[nodiscard]] bool ReadSplineCurveData(std::string_view data, CurveData& keyF, char split);
[[nodiscard]] bool ReadSplineCurveData(const pugi::xml_node& childKey, CurveData& keyF);
[[nodiscard]] bool ReadActionProperty(std::string_view strCmd, ActionStatePropertyData& property, char strPlit);
[[nodiscard]] bool ReadSpawnSplineTracker(std::string_view strContext, SpawnSplineData& spawnSpline);
std::vector<SplineTracker::KeyFrame> ReadSplineTracker(std::string_view strContext);

// From a comma-separated attribute. Too few parts give the default; a malformed number reads as 0.
KeyValueParam ReadKV(const pugi::xml_node& node, const char* strProperty);
Vector2 ReadVec2(const pugi::xml_node& node, const char* strProperty);
Vector3 ReadVec3(const pugi::xml_node& node, const char* strProperty);

// From the values at `offset`. Too few give the default; a malformed number gives no value.
KeyValueParam ReadKV(const std::vector<std::string>& vParams, int offset);
[[nodiscard]] std::optional<Vector2> ReadVec2(const std::vector<std::string>& vParams, int offset);
[[nodiscard]] std::optional<Vector3> ReadVec3(const std::vector<std::string>& vParams, int offset);

}

}
