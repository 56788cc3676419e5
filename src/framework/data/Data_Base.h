#pragma once

#include "core/BinaryUtil.h"
#include "core/UserData.h"
#include "framework/data/CsvParser.h"

namespace morvane {

// Base class of the game's tables. A table overrides the loader for its format, which returns false for damaged data.
class Data_Base : public Object {
    TYPE(Data_Base, Object)
public:
    int GetHashID() const { return m_nHashID; } // its id in the ACsvConfig
    void SetHashID(int hash) { m_nHashID = hash; }

    [[nodiscard]] virtual bool LoadBinary(BinaryUtil&) { return true; }
    [[nodiscard]] virtual bool LoadJson(const std::string&) { return true; }
    [[nodiscard]] virtual bool LoadData(const std::string& /*text*/, CsvParser&) { return true; }
    virtual void OnLoadCompleted() {}
    virtual void OnAddData(IUserData* /*record*/) {}
    virtual void Save(const std::string& /*fileName*/) {}
    void ClearData() { OnClearData(); }

    static std::string ReadString(BinaryUtil& reader) { return reader.ToString(); }
    static void WriterString(BinaryUtil& writer, std::string_view text) { writer.WriteString(text); }

protected:
    virtual void OnClearData() {}

private:
    int m_nHashID = 0;
};

}
