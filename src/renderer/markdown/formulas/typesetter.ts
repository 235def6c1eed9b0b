import core from 'mathjax/es5/core.js?url'
import texInput from 'mathjax/es5/input/tex-full.js?url'
import svgOutput from 'mathjax/es5/output/svg.js?url'
import glyphs from 'mathjax/es5/output/svg/fonts/tex.js?url'
import LOCAL_TYPESETTER_SRC from 'mathjax/es5/startup.js?url'

/** What we use of the script's global object; before it runs, the object is its configuration. */
interface Typesetter {
  typesetPromise?: (nodes: Element[]) => Promise<void>
  startup: {
    document?: {
      inputJax: { parseOptions: { tags: EquationTags } }[]
      outputJax: { findCache(): boolean }
    }
  }
}

interface EquationTags {
  counter: number
  allCounter: number
}

declare global {
  interface Window {
    MathJax?: Typesetter | object
  }
}

/** In pieces, since one script would hold up the page when it starts. */
const PIECES = {
  core,
  'input/tex-full': texInput,
  'output/svg': svgOutput,
  'output/svg/fonts/tex': glyphs,
}

const CONFIGURATION = {
  // The output fetches its glyphs itself. Named here, they would at times come before it from the browser's cache.
  loader: { load: ['core', 'input/tex-full', 'output/svg'], source: PIECES },
  startup: { typeset: false },
  options: {
    skipHtmlTags: ['script', 'noscript', 'style', 'textarea', 'pre', 'code', 'a'],
    ignoreHtmlClass: 'tex2jax_ignore',
  },
  tex: {
    inlineMath: [
      ['$', '$'],
      ['\\(', '\\)'],
    ],
    displayMath: [
      ['$$', '$$'],
      ['\\[', '\\]'],
    ],
    processEscapes: true,
    processEnvironments: true,
    processRefs: true,
    tags: 'ams',
    // The same text may be set again, and two texts may name their equations alike.
    ignoreDuplicateLabels: true,
    // Everything is loaded already; and no formula names ids or addresses.
    packages: { '[-]': ['require', 'autoload', 'html'] },
  },
  svg: { fontCache: 'global' },
}

/** The drawing that holds the shapes of all letters. */
const GLYPHS = 'MJX-SVG-global-cache'

let loading: Promise<Typesetter> | undefined

function injectTypesetter(): Promise<Typesetter> {
  return new Promise((resolve, reject) => {
    const ready = () => {
      const typesetter = window.MathJax as Typesetter
      // It would go through every drawing of the page, with each formula.
      typesetter.startup.document!.outputJax.findCache = () =>
        document.getElementById(GLYPHS) !== null
      resolve(typesetter)
    }
    const startup = { ...CONFIGURATION.startup, pageReady: ready }
    window.MathJax = { ...CONFIGURATION, startup }
    const script = document.createElement('script')
    script.src = LOCAL_TYPESETTER_SRC
    script.addEventListener('error', () => reject(new Error('脚本未就绪')))
    document.head.append(script)
  })
}

/** The script is large, so it comes with the first formula. */
const initTypesetter = (): Promise<Typesetter> => (loading ??= injectTypesetter())

/** Formulas are measured where they stand, which a detached element can't offer. */
function attachForTypeset(node: HTMLElement): void {
  node.style.cssText =
    'position: absolute; left: -99999px; top: 0; visibility: hidden; pointer-events: none'
  document.body.append(node)
}

/** Its glyphs would cover the text in giant size. */
function hideBrokenFormulas(node: Element): void {
  for (const drawing of node.querySelectorAll('mjx-container svg')) {
    const size = `${drawing.getAttribute('width')} ${drawing.getAttribute('height')}`
    if (!size.includes('NaN')) continue
    drawing.closest<HTMLElement>('mjx-container')!.style.display = 'none'
    console.warn('[MathJax] 公式尺寸计算失败（NaN），已隐藏该公式，避免巨型字形覆盖正文')
  }
}

/**
 * Sets the formulas of a text that holds them in their delimiters, and returns the markup.
 * @param equations how many numbered equations stand before it; it counts its own in
 */
export async function renderByTypesetter(
  text: string,
  equations: { count: number },
): Promise<string> {
  const typesetter = await initTypesetter()
  const node = document.createElement('div')
  node.textContent = text
  const { tags } = typesetter.startup.document!.inputJax[0]!.parseOptions
  tags.counter = tags.allCounter = equations.count
  attachForTypeset(node)
  try {
    await typesetter.typesetPromise!([node])
    equations.count = tags.allCounter
    hideBrokenFormulas(node)
    return node.innerHTML
  } finally {
    node.remove()
  }
}
