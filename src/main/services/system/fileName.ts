import { withoutHidden } from '../../../shared/hiddenCharacters'

// oxlint-disable-next-line no-control-regex -- file systems refuse control characters
const REFUSED = /[/\\<>:"|?*\0-\x1f]/g

/**
 * A text as part of a file's name: nothing in it that some system refuses or takes for a path, or that
 * hides what the name is.
 */
export const withoutRefused = (text: string): string => withoutHidden(text.replace(REFUSED, '_'))
