/**
 * `<web-view src="https://...">` shows a page of another site, also one that refuses to be framed. Runs
 * in the page before its own scripts, as text: it may use nothing from outside its body.
 */
export function webView(viewOrigin: string): void {
  class WebView extends HTMLElement {
    static readonly observedAttributes = ['src']
    readonly #frame = document.createElement('iframe')

    constructor() {
      super()
      this.#frame.style.cssText = 'width: 100%; height: 100%; border: 0; display: block'
      this.attachShadow({ mode: 'closed' }).append(this.#frame)
    }

    connectedCallback() {
      this.style.display ||= 'block'
    }

    attributeChangedCallback(_name: string, _before: string | null, url: string | null) {
      if (url) this.#frame.src = `${viewOrigin}/?${encodeURIComponent(url)}`
    }
  }
  customElements.define('web-view', WebView)
}
