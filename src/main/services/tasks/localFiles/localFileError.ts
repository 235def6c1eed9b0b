type LocalFileErrorCode = 'NOT_FOUND' | 'OUTSIDE_CWD' | 'MIME_NOT_ALLOWED' | 'TOO_LARGE'

/** A file of a workspace that isn't handed out. Its message begins with the code, for the page. */
export class LocalFileError extends Error {
  constructor(
    readonly code: LocalFileErrorCode,
    text: string,
  ) {
    super(`${code}: ${text}`)
  }
}
