import type { Page } from 'puppeteer-core'

/** Loads a classic script that the page's start leaves out, as a page that wants it does. */
export const loadClassicScript = (page: Page, name: string) =>
  page.evaluate(
    (file) =>
      new Promise<void>((resolve, reject) => {
        const script = document.createElement('script')
        script.src = new URL(`../../dist/renderer/shared/utils/${file}.js`, location.href).href
        script.addEventListener('load', () => resolve())
        script.addEventListener('error', () => reject(new Error(`${file} did not load`)))
        document.head.append(script)
      }),
    name,
  )
