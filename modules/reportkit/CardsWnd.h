#pragma once

// The ways that lead on from a page, as cards in rows, out of a definition like this.
//
//     <cards title="我的投资组合">
//       <card title="自选股" text="关注中的品种及其最新行情" link="http://qzvwx.test/ZXG"/>
//     </cards>

#include "modules/common/Markup.h"
#include "platform/ui/Controls.h"

#include <functional>
#include <memory>

class CCardsWnd : public CWnd
{
public:
    bool Open(const CRect& rect, CWnd* parent, int id);
    void Show(const XmlElement& cards);

    std::function<void(const std::string& link)> onChosen;
    DECLARE_MESSAGE_MAP()

private:
    enum Child { FirstCard = 1, LastCard = 999 };

    void Arrange();
    void OnSize(unsigned, int, int) { Arrange(); }
    void OnPaint();
    void OnCard(int id) { onChosen(Attribute(m_definition.children[static_cast<size_t>(id - FirstCard)], "link")); }

    XmlElement m_definition;
    CFont m_titleFont, m_font, m_smallFont;
    std::vector<std::unique_ptr<CButton>> m_cards;
};
