const LOADED = '1'

const findExistingScriptBySrc = (src: string) => {
  const scripts = [...document.querySelectorAll('script')]
  return (
    scripts.find((script) => script.dataset.legacySrc === src) ??
    scripts.find((script) => script.src === src || script.getAttribute('src') === src)
  )
}

/** A script without our mark was put there by the page itself and has run. */
const isScriptLoaded = ({ dataset }: HTMLScriptElement) =>
  dataset.legacySrc === undefined || dataset.loaded === LOADED

function appendScript(src: string): HTMLScriptElement {
  const script = document.createElement('script')
  Object.assign(script, { src, async: false, defer: false })
  script.dataset.legacySrc = src
  script.addEventListener('load', () => (script.dataset.loaded = LOADED))
  document.head.append(script)
  return script
}

const loads = new Map<string, Promise<void>>()

function load(src: string): Promise<void> {
  const existing = findExistingScriptBySrc(src)
  if (existing && isScriptLoaded(existing)) return Promise.resolve()
  const script = existing ?? appendScript(src)
  return new Promise((resolve, reject) => {
    script.addEventListener('load', () => resolve())
    script.addEventListener('error', () => reject(new Error(`加载脚本失败: ${src}`)))
  })
}

/** Each address is loaded once for the life of the page; every later caller shares the result. */
export function loadScriptSequentially(src: string): Promise<void> {
  const known = loads.get(src)
  if (known) return known
  const loading = load(src)
  loads.set(src, loading)
  return loading
}

/** So that the next caller fetches a script anew that a lost network kept from loading. */
export function forgetScript(src: string): void {
  loads.delete(src)
  findExistingScriptBySrc(src)?.remove()
}
