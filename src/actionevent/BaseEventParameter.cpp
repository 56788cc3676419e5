/*
 * Creates event records, fills them from a command string, XML, bytes or another record, and gives
 * them back. The factories first turn a type code into an empty record, from the framework's pool
 * if there is one, and then let the record read its own fields. Each record is held by an
 * EventPtr, whose deleter ReleaseEvent decides between pool and delete.
 */
#include "actionevent/BaseEventParameter.h"

#include "actionevent/ActionEventCore.h"
#include "actionevent/EventHelper.h"
#include "actionevent/EventPool.h"
#include "actionevent/RecordBytes.h"
#include "actionevent/trigger/AEventSystemTrigger.h"
#include "core/SortUtility.h"
#include "engine/base/Trim.h"
#include "framework/module/AFramework.h"

#include <pugixml.hpp>

namespace morvane {

REGISTER(BaseEventParameter)

void ReleaseEvent::operator()(BaseEventParameter* event) const {
    // Drops the substitute first. It is an EventPtr itself, so it comes back through this same
    // deleter.
    event->EndEvent();
    if (AFramework* framework = event->GetFramework()) return framework->shareParams().eventPool().FreeEvent(*event);

    event->Expire();
    delete event;
}

EventPtr BuildEventUtl::BuildEventByType(AFrameworkBase* framework, EEventType type) {
    auto* params = framework ? framework->GetShareParams<ShareFrameParams>() : nullptr;
    return params ? params->eventPool().MallocEvent(type) : ActionEventCore::NewEvent(type);
}

static EventPtr BuildEventByCode(AFrameworkBase* framework, std::string_view type) {
    auto code = ParseNumber<int32_t>(type);
    // Both ends are exclusive, so Base and Count are refused. A number in a gap, such as 30,
    // passes here and is left to BuildEventByType.
    bool isType = code && *code > 0 && *code < static_cast<int32_t>(EEventType::Count);
    return isType ? BuildEventUtl::BuildEventByType(framework, static_cast<EEventType>(*code)) : nullptr;
}

EventPtr BaseEventParameter::NewEvent(AFrameworkBase* framework, std::string_view strCmd) {
    strCmd = Trim(strCmd);
    size_t colon = strCmd.find(':');
    if (colon == strCmd.npos || colon + 1 == strCmd.size()) return nullptr;

    std::string type(strCmd.substr(0, colon));
    // Inner blanks go as well, so "1 0:..." has the type code 10.
    std::erase_if(type, [](char c) { return Whitespace.find(c) != Whitespace.npos; });
    EventPtr event = BuildEventByCode(framework, type);
    // If reading fails, the half-filled record is released when event leaves the scope.
    return event && event->ReadCmd(strCmd.substr(colon + 1)) ? std::move(event) : nullptr;
}

EventPtr BaseEventParameter::NewEvent(AFrameworkBase* framework, const pugi::xml_node& xml) {
    EventPtr event = BuildEventByCode(framework, xml.attribute("type").value());
    return event && event->Read(xml) ? std::move(event) : nullptr;
}

EventPtr BaseEventParameter::Instance(const BaseEventParameter& evtParam, AFrameworkBase* framework) {
    EventPtr copy =
        BuildEventUtl::BuildEventByType(framework ? framework : evtParam.GetFramework(), evtParam.GetEventType());
    copy->Copy(&evtParam);
    return copy;
}

void BaseEventParameter::Create(AFramework* framework) { m_pFramework = framework; }

bool BaseEventParameter::ReadCmd(std::string_view strCmd) {
    if (!EventHelper::ReadCommand(strCmd, *this)) return false;
    FillParams();
    return true;
}

bool BaseEventParameter::Read(const pugi::xml_node& xml) {
    if (!EventHelper::ReadXml(xml, *this)) return false;
    FillParams();
    return true;
}

bool BaseEventParameter::Read(BinaryUtil& reader) {
    reader.ToShort(); // the type, by which the caller has chosen this class
    m_nVersion = reader.ToByte();
    ReadBytes(reader, RecordForm::Event, Type().fields(), this);
    return true;
}

bool BaseEventParameter::Copy(const BaseEventParameter* from) {
    if (!from || from->GetEventType() != GetEventType()) return false;
    CopyFields(Type().fields(), from, this);
    return true;
}

void BaseEventParameter::CollectPreload(
    AFramework* framework, std::vector<std::string>& vFiles, std::set<std::string>& vAssets) {
    if (framework && framework->eventSystem()) framework->eventSystem()->CollectPreload(*this, vFiles, vAssets);
}

BaseEventParameter* BaseEventParameter::GetUserDefine(bool bAuto) {
    // The assignment releases an earlier substitute, so pointers to it are invalid from here on.
    if (bAuto) m_pUserDefine = Instance(*this);
    return m_pUserDefine.get();
}

bool BaseEventParameter::IsEventLayer(int layer) const {
    // Layer 2 gives bit 14, which is 16384 or EventLayer2. The range check keeps the shift inside
    // the 16 bits of triggerBit.
    int bit = layer + 12;
    return bit >= 0 && bit < 16 && IsEventBit(1 << bit);
}

void BaseEventParameter::SetEventLayer(int layer, bool bSet) {
    int bit = layer + 12;
    if (bit >= 0 && bit < 16) SetEventBit(static_cast<EEventBit>(1 << bit), bSet);
}

void BaseEventParameter::SetEventBit(EEventBit bit, bool bSet) {
    auto bits = static_cast<uint16_t>(bit);
    // Clearing EventLayer0 from 0xF000 leaves 0xE000; the other bits are untouched.
    triggerBit = bSet ? triggerBit | bits : triggerBit & ~bits;
}

int BaseEventParameter::CompareTo(int, const BaseEventParameter& other) const {
    return SortUtility::Order(triggetTime, other.triggetTime);
}

}
