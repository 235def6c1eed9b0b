/**
 * Runs in the page, as text: it may use nothing from outside its body. A slider that somebody has to
 * move shows that somebody is there; more a service on one's own machine needs not know.
 */
export function captchaScript(base: string): void {
  const texts = document.documentElement.lang.startsWith('en')
    ? {
        title: 'Are you there?',
        hint: 'Move the slider all the way to the right',
        cancel: 'Cancel',
      }
    : { title: '安全验证', hint: '请将滑块拖到最右侧', cancel: '取消' }

  interface Result {
    ret: number
    ticket?: string
    randstr?: string
  }

  class VantorCaptcha {
    constructor(
      private readonly appId: string,
      private readonly done: (result: Result) => void,
    ) {}

    show(): void {
      const make = (tag: string, style: string, text = '') => {
        const element = document.createElement(tag)
        element.style.cssText = style
        element.textContent = text
        return element
      }
      const overlay = make(
        'div',
        'position:fixed;inset:0;z-index:13000;display:grid;place-items:center;background:rgb(15 23 42/45%)',
      )
      const panel = make(
        'div',
        'width:320px;padding:24px;border-radius:16px;background:#fff;color:#0f172a;text-align:center;box-shadow:0 16px 48px rgb(15 23 42/20%);font:14px/1.6 inherit',
      )
      panel.setAttribute('role', 'dialog')
      panel.setAttribute('aria-label', texts.title)
      const slider = make('input', 'width:100%;margin:20px 0 16px;accent-color:#1dc78a;cursor:grab')
      const range = slider as HTMLInputElement
      Object.assign(range, { type: 'range', min: '0', max: '100', value: '0' })
      range.setAttribute('aria-label', texts.hint)
      const cancel = make(
        'button',
        'border:0;background:none;color:#64748b;font:inherit;cursor:pointer',
        texts.cancel,
      )
      const finish = (result: Result) => {
        overlay.remove()
        this.done(result)
      }
      range.addEventListener('change', async () => {
        if (Number(range.value) < 97) {
          range.value = '0'
          return
        }
        range.disabled = true
        try {
          const reply = await fetch(`${base}/captcha/verify`, {
            method: 'POST',
            headers: { 'Content-Type': 'application/json' },
            body: JSON.stringify({ appId: this.appId }),
          })
          finish(reply.ok ? { ret: 0, ...(await reply.json()) } : { ret: 1 })
        } catch {
          finish({ ret: 1 })
        }
      })
      cancel.addEventListener('click', () => finish({ ret: 2 }))
      overlay.addEventListener('keydown', (event) => {
        event.stopPropagation()
        if (event.key === 'Escape') finish({ ret: 2 })
      })
      panel.append(
        make('div', 'font-size:16px;font-weight:600', texts.title),
        make('div', 'margin-top:4px;color:#64748b;font-size:13px', texts.hint),
        range,
        cancel,
      )
      overlay.append(panel)
      document.body.append(overlay)
      range.focus()
    }
  }
  Object.assign(window, { VantorCaptcha })
}
