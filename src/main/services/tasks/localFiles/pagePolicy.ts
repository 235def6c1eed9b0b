/** What a web page of a task may load, from beside itself and, with `web`, from there as well. */
const policy = (web: string, requests: string, ...more: string[]): string =>
  [
    "default-src 'none'",
    `script-src 'self' 'unsafe-inline'${web}`,
    `style-src 'self' 'unsafe-inline'${web}`,
    `img-src 'self' data:${web}`,
    `font-src 'self' data:${web}`,
    `media-src 'self' blob:${web}`,
    `connect-src ${requests}`,
    "base-uri 'self'",
    "form-action 'none'",
    ...more,
  ].join('; ')

/** Runs what lies beside a page, and reaches nothing else. */
export const LOCAL_PAGE_POLICY = policy('', "'none'", 'sandbox allow-scripts')

/** The web too, but no service of this machine. */
export const CLOUD_PAGE_POLICY = policy(' https:', "'self' https:")
