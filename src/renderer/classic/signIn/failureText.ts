const FRIENDLY: Array<[pattern: RegExp, text: string]> = [
  [
    /^fetch failed|enotfound|econnrefused|econnreset|network error/i,
    '网络连接失败，请检查网络后重试',
  ],
  [/TimeoutError|timed out|timeout after/, '请求超时，请稍后重试'],
]

export function failureToast(message: string, label: string): string {
  const text = FRIENDLY.find(([pattern]) => pattern.test(message))?.[1] ?? message
  return label ? `${label}：${text}` : text
}
