export interface TextPart {
  text: string
  isBold: boolean
}

/** Reads the one mark that experts' tips know: words between double asterisks. */
export const splitBold = (text: string): TextPart[] =>
  text
    .split(/\*\*([^*]+)\*\*/)
    .map((part, index) => ({ text: part, isBold: index % 2 === 1 }))
    .filter((part) => part.text)
