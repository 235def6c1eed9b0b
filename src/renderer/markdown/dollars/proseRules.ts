// Patterns of texts in which a dollar sign means money.

/** Looked for in the text as it stands. */
export const SENTENCE_PATTERNS: RegExp[] = [
  /^\s*(Based on|According to|From|In|The) .*(answer|correct|material|provided|explanation).*:?\s*$/i,
  /(at least|\bat\b|\bof\b|\bis\b|\bfine\b|\bpay\b|\bfees?\b|\bprice\b|\bcosts?\b|\bpenalty|\bpenalties)\s+(\*\*)?\$\d+/i,
  /^[-•*]\s+.*\$\d+/,
  /^\d+\.?\s+.*\$\d+/,
  /^(?=[\s\S]*\$\d)[\s\S]*?(table\s+\d+|general\s+impairment|high\s+rate|highest\s+rate)/i,
  /\$\d+(\.\d+)?([\s,]+(across|for|in|when|per|each|every|all|any|most|minimum|maximum))/i,
  /["'][^"']*\$\d+[^"']*["']/,
  /^\s*&gt;.*\$\d+/,
]

/** Looked for in the text without the blanks around it. */
export const MONEY_PATTERNS: RegExp[] = [
  /^\$?\s*\d+(\.\d+)?$/,
  /^(\d+)?\.?\d+$/,
  /(原价|现价|优惠价|折扣价|促销价|售价|定价|价格|折扣信息|优惠信息|费用|金额)\s*[:：]?$/,
  /^([¥＄€₤₹₽¢₩]|USD|CAD|EUR|GBP|JPY|RMB|CNY)/,
  /^(price|cost|fee|amount|fine|penalty|minimum)\s*:?$/i,
  /(original|discount|sale|special|retail|list|offer)\s+(price|cost)\s*:?$/i,
  /(price|cost|fine)\s+(before|after|is|of|at least)\s+(tax|discount)\s*:?$/i,
  /(minimum|maximum|guaranteed)\s+(fine|penalty|cost|payment)/i,
  /^\*\*[\s\S]*?(价格|折扣|优惠|促销|售价|特价|打折|fine|penalty|payment|fee)[\s\S]*?\*\*\s*:?$/i,
  /^\*\*(商品|产品|规格|型号|尺寸|数量|Table|BAC|Rate|offense|conviction|Explanation|Notes|Additional)[\s\S]*?\*\*\s*:?$/i,
]
