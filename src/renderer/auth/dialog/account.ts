const CN_PHONE_PATTERN = /^1[3-9]\d{9}$/
const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

export const isValidPhone = (text: string) => CN_PHONE_PATTERN.test(text.trim())
export const isValidEmail = (text: string) => EMAIL_PATTERN.test(text.trim())
