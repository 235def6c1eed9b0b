const RATE_LIMIT_RESET_TIME_RE = /将在\s*([^,，。]{4,40}?)\s*(?:UTC[+\-−]?\s*\d{1,2})?\s*重置/

export const RATE_LIMIT_RE = /(^|\s)429[\s\S]{0,60}(?:频率限制|限流|rate\s*limit|使用量.*超出)/i

/** When a model can be used again, as its refusal says; empty when it does not. */
export const extractRateLimitResetTime = (text: string): string =>
  RATE_LIMIT_RESET_TIME_RE.exec(text)?.[1]?.trim() ?? ''
