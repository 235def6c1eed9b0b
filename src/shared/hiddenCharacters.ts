/**
 * Characters that can't be seen, or that turn the order of what stands beside them: by them a text reads
 * otherwise than it is. Line feeds, tabs and what joins and colours emojis belong to honest texts.
 */
const HIDDEN =
  /(?!\n|\t|\ufe0e|\ufe0f)(?!(?<=\p{Extended_Pictographic}|\p{Emoji_Modifier}|\ufe0f)\u200d\p{Extended_Pictographic})[\p{Cc}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\ufff9-\ufffb]/gu

const code = (character: string) =>
  `[U+${character.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}]`

/** For whoever has to judge a text by reading it: a command to allow, the name of a file. */
export const showHidden = (text: string): string => text.replace(HIDDEN, code)

export const withoutHidden = (text: string): string => text.replace(HIDDEN, '')
