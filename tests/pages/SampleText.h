#pragma once

// Letters, digits and signs about as often as print has them.
inline constexpr const char* sampleText =
    R"(The harbour of Wexley lies where the river Ane meets the sea. In 1847 the town had 3,206 people, two churches and a single inn, "The Quiet Fox", which still stands on Mill Street. Ships came for wool, grain and slate; they left with the evening tide and were seldom back before June.
When the railway arrived (in 1869, four years late), everything changed. Freight that had cost 12 shillings a ton now cost 5. Half of the captains sold their boats; the others, stubborn or merely poor, kept on fishing. "We shall see," wrote Judge Percival Zane to his brother, "whether iron is kinder than water."
The first hotel opened at No. 48 Queen's Road, with 60 rooms, a glass roof and hot baths on every floor. Its owner, a Mr. Joseph Kirby, had made his money in Yorkshire. He paid his cooks well, fed his guests better, and was bankrupt by 1874. What happened to the 950 bottles of wine in his cellar? Nobody knows!
Today visitors walk the same quay, past the yellow warehouses and the small museum of knots. It explains how a sailor ties a bowline with one hand, why rope is measured in fathoms, and what happens to those who mix up left and right. Open daily except Mondays, 10-17; children under 7 pay nothing.
)";
