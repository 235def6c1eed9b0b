/** Development behaviour: console logging, debug mode, developer tools, reload on change. */
export const isDevMode = () => process.argv.includes('--dev') || process.env.QUENLOFT_DEV === '1'

/** Address of the page that a development server serves, in place of the built one. */
export const devPageAddress = () => process.env.QUENLOFT_PAGE_URL ?? ''
