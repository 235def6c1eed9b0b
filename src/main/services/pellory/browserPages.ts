import { escapeHtmlEntities } from '../../../shared/text/htmlEntities'

const STYLE = `
body{display:grid;min-height:100vh;margin:0;place-items:center;background:#f8fafc;color:#0f172a;font:16px/1.6 system-ui,sans-serif}
main{box-sizing:border-box;width:min(420px,90vw);padding:40px 32px;border:1px solid #e2e8f0;border-radius:16px;background:#fff;box-shadow:0 16px 48px rgb(15 23 42/10%);text-align:center}
span{display:inline-grid;width:56px;height:56px;border-radius:50%;place-items:center;font-size:28px;line-height:1}
.good{background:#e7f8f1;color:#08734e}.bad{background:#fef2f2;color:#c81e1e}
h1{margin:20px 0 8px;font-size:20px}p{margin:0;color:#475569;overflow-wrap:anywhere}`

interface PageContent {
  title: string
  icon: string
  look: 'good' | 'bad'
  heading: string
  text: string
}

const page = ({ title, icon, look, heading, text }: PageContent) =>
  `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title><style>${STYLE}</style><main><span class="${look}" aria-hidden="true">${icon}</span><h1>${heading}</h1><p>${escapeHtmlEntities(text)}</p></main></html>`

export const successPage = () =>
  page({
    title: '授权成功',
    icon: '✓',
    look: 'good',
    heading: 'VantorPellory授权成功',
    text: '请返回 Corvale 继续操作，此页面可安全关闭。',
  })

export const failurePage = (text: string) =>
  page({ title: '授权失败', icon: '✕', look: 'bad', heading: '授权失败', text })
