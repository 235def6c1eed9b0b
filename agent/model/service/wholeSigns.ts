/** Every mark of JSON in turn, since "\\ud83d" says something else. */
const MARKS = /\\(?:ud[89a-f][\da-f]{2}|.)/g

/** A JSON text without the halves of signs that cut texts end in: services refuse all of it for one. */
export const withWholeSigns = (json: string): string =>
  json.includes('\\ud') ? json.replace(MARKS, (mark) => (mark.length > 2 ? '\ufffd' : mark)) : json
