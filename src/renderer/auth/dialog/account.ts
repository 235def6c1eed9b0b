const CN_PHONE_PATTERN = /^1[3-9]\d{9}$/
const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

export const isValidPhone = (text: string) => CN_PHONE_PATTERN.test(text.trim())
export const isValidEmail = (text: string) => EMAIL_PATTERN.test(text.trim())

const PHONE_LENGTH = 11
const CODE_LENGTH = 6

/** A number as people copy it, with blanks, dashes and the country in front. */
export const cleanPhone = (text: string) =>
  text
    .normalize('NFKC')
    .replace(/\D/g, '')
    .replace(/^(00)?86(?=1)/, '')
    .slice(0, PHONE_LENGTH)

export const cleanCode = (text: string) =>
  text.normalize('NFKC').replace(/\s/g, '').slice(0, CODE_LENGTH)
