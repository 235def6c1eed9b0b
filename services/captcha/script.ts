/**
 * Runs in the page, as text: it may use nothing from outside its body. A slider that somebody has to
 * move shows that somebody is there; more a service on one's own machine needs not know.
 */
export function captchaScript(base: string): void {
  // Decided once, when the script runs: "en" and "en-GB" give English, and a page with another
  // language or none gets Chinese.
  const texts = document.documentElement.lang.startsWith('en')
    ? {
        title: 'Are you there?',
        hint: 'Move the slider all the way to the right',
        cancel: 'Cancel',
      }
    : { title: '安全验证', hint: '请将滑块拖到最右侧', cancel: '取消' }

  interface Result {
    /**
     * 0 means passed, with ticket and randstr beside it; 1 means that the check failed or couldn't
     * be made; 2 means cancelled.
     */
    ret: number
    ticket?: string
    randstr?: string
  }

  // The track is a gradient with a hard edge at --done, which draw keeps equal to the slider's
  // value.
  const STYLE = `
    :host { position: fixed; inset: 0; z-index: 13000; display: grid; place-items: center;
      background: rgb(15 23 42 / 45%); font: 14px/1.6 system-ui, sans-serif; }
    section { width: 320px; padding: 28px 28px 20px; border-radius: 16px; background: #fff;
      color: #0f172a; text-align: center; box-shadow: 0 16px 48px rgb(15 23 42 / 20%); }
    h2 { margin: 0; font-size: 17px; }
    p { margin: 4px 0 20px; color: #566479; font-size: 13px; }
    input { appearance: none; width: 100%; height: 44px; margin: 0; border-radius: 22px; cursor: grab;
      background: linear-gradient(90deg, #1dc78a var(--done, 0%), #eef2f6 var(--done, 0%)); }
    :focus-visible { outline: 2px solid #0a8a5e; outline-offset: 3px; }
    input::-webkit-slider-thumb { appearance: none; width: 44px; height: 44px; border-radius: 50%;
      border: 1px solid #dbe2ea; background: #fff; box-shadow: 0 2px 8px rgb(15 23 42 / 18%); }
    button { margin-top: 12px; padding: 6px 16px; border: 0; border-radius: 8px; background: none;
      color: #566479; font: inherit; cursor: pointer; }
    button:hover { background: #f1f5f9; }`

  // Doesn't reject: a refusal, a network failure and a body that isn't JSON end alike in ret 1, so
  // the caller can pass the result straight on.
  async function verify(appId: string): Promise<Result> {
    try {
      const reply = await fetch(`${base}/captcha/verify`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ appId }),
      })
      return reply.ok ? { ret: 0, ...(await reply.json()) } : { ret: 1 }
    } catch {
      return { ret: 1 }
    }
  }

  class VantorCaptcha {
    constructor(
      private readonly appId: string,
      private readonly done: (result: Result) => void,
    ) {}

    show(): void {
      const host = document.createElement('div')
      const root = host.attachShadow({ mode: 'open' })
      // The sheet is adopted by the shadow root alone, so its bare selectors such as "button"
      // don't touch the page.
      const sheet = new CSSStyleSheet()
      sheet.replaceSync(STYLE)
      root.adoptedStyleSheets = [sheet]

      const add = <K extends keyof HTMLElementTagNameMap>(parent: Node, tag: K, text = '') => {
        const element = document.createElement(tag)
        element.textContent = text
        parent.appendChild(element)
        return element
      }
      const panel = add(root, 'section')
      panel.setAttribute('role', 'dialog')
      panel.setAttribute('aria-label', texts.title)
      add(panel, 'h2', texts.title)
      add(panel, 'p', texts.hint)
      const slider = add(panel, 'input')
      // Steps of 4 make 25 key presses from one end to the other, and 100 is a multiple of 4, so
      // the end can be reached exactly.
      Object.assign(slider, { type: 'range', min: '0', max: '100', step: '4', value: '0' })
      slider.setAttribute('aria-label', texts.hint)
      const cancel = add(panel, 'button', texts.cancel)

      const finish = (result: Result) => {
        // Makes done run at most once. If somebody cancels while verify is still waiting, the host
        // is already gone and the late result is dropped.
        if (!host.isConnected) return
        host.remove()
        this.done(result)
      }
      const draw = () => slider.style.setProperty('--done', `${slider.value}%`)
      slider.addEventListener('input', draw)
      // Letting go early starts over; keys may take their steps.
      slider.addEventListener('pointerup', () => {
        // Setting the value from code fires no input event, so draw must be called by hand to
        // empty the track again.
        if (slider.value !== '100') slider.value = '0'
        draw()
      })
      slider.addEventListener('change', async () => {
        // A slider that is already disabled has a request under way; without this check a second
        // one could fetch another ticket.
        if (slider.value !== '100' || slider.disabled) return
        slider.disabled = true
        finish(await verify(this.appId))
      })
      cancel.addEventListener('click', () => finish({ ret: 2 }))
      host.addEventListener('keydown', (event) => {
        // Keys pressed in the dialog don't bubble on to the page's own shortcuts.
        event.stopPropagation()
        if (event.key === 'Escape') finish({ ret: 2 })
        if (event.key !== 'Tab') return
        // The focus stays inside, where there are just these two places.
        event.preventDefault()
        // With two places, forward and backward come to the same, so Shift needs no look.
        const next = root.activeElement === slider ? cancel : slider
        next.focus()
      })
      document.body.append(host)
      // An element takes the focus only once it is in the document, hence after the append.
      slider.focus()
    }
  }
  // The class is local to this function; the page can reach it only as a property of window.
  Object.assign(window, { VantorCaptcha })
}
