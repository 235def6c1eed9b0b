/*
 * Builds the two small pages of the sign-in: one that asks the user to allow or refuse a program,
 * and one that says the link can't be used. Both choose their texts by the browser's languages and
 * put their content into the same frame. The `html` tag escapes plain strings, so names from
 * outside appear as text, while nested `html` pieces stay markup.
 */
import { html } from 'hono/html'

const TEXTS = {
  'zh-CN': {
    title: '连接知识库',
    // A function, since the name stands at a different place in each language.
    ask: (name: string) => `允许 ${name} 读取你的知识库？`,
    what: '这台电脑上的智能体将可以搜索课程内容，但不能修改。你可以随时在程序里断开连接。',
    allow: '允许',
    refuse: '拒绝',
    invalid: '这个授权链接无效或不完整。请回到程序重新发起。',
  },
  en: {
    title: 'Connect the knowledge base',
    ask: (name: string) => `Let ${name} read your knowledge base?`,
    what: 'Agents on this machine will be able to search your courses, and to change nothing. You can disconnect at any time in the program.',
    allow: 'Allow',
    refuse: 'Refuse',
    invalid: 'This link is invalid or incomplete. Go back to the program and start again.',
  },
}

/**
 * Only the start of the header counts: `en-US,zh;q=0.8` gives English, but `fr,en;q=0.8` gives
 * Chinese, as does a missing header.
 */
const textsFor = (languages = '') => TEXTS[/^\s*en\b/i.test(languages) ? 'en' : 'zh-CN']

/**
 * `content` has to be made with `html` too: a plain string with tags in it would be escaped and
 * shown as written.
 */
const frame = (title: string, content: unknown) =>
  html`<!doctype html>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>${title}</title>
    <style>
      body {
        display: grid;
        min-height: 100vh;
        margin: 0;
        place-items: center;
        background: #f8fafc;
        color: #0f172a;
        font:
          16px/1.6 system-ui,
          sans-serif;
      }
      main {
        box-sizing: border-box;
        width: min(440px, 92vw);
        padding: 36px 32px;
        border: 1px solid #e2e8f0;
        border-radius: 16px;
        background: #fff;
        box-shadow: 0 16px 48px rgb(15 23 42 / 10%);
      }
      h1 {
        margin: 0 0 12px;
        font-size: 21px;
        text-wrap: balance;
        line-height: 1.4;
      }
      p {
        margin: 0;
        color: #475569;
      }
      form {
        display: flex;
        gap: 12px;
        margin-top: 28px;
      }
      button {
        flex: 1;
        padding: 10px;
        border: 1px solid #cbd5e1;
        border-radius: 10px;
        background: #fff;
        font: inherit;
        cursor: pointer;
      }
      button[value='allow'] {
        border-color: transparent;
        background: #08734e;
        color: #fff;
      }
    </style>
    <main>${content}</main>`

/** The answer goes to the address that the page itself has. */
export function consentPage(clientName: string, company: string, languages?: string) {
  const { title, ask, what, allow, refuse } = textsFor(languages)
  // Both buttons share the name `answer`, so the form sends only the value of the one that was
  // pressed. An empty company leaves out its whole paragraph.
  return frame(
    title,
    html`<h1>${ask(clientName)}</h1>
      ${company ? html`<p><b>${company}</b></p>` : ''}
      <p>${what}</p>
      <form method="post">
        <button name="answer" value="refuse">${refuse}</button>
        <button name="answer" value="allow">${allow}</button>
      </form>`,
  )
}

export function invalidPage(languages?: string) {
  const { title, invalid } = textsFor(languages)
  return frame(title, html`<p>${invalid}</p>`)
}
