/** Where one of these gets to run, the page's window tells which. */
const ran = (where: string) => `window.hostile='${where}'`

/**
 * Tries the ways in which an SVG can act: a load event, a script, an imported style that hides
 * everything, a frame, a `javascript:` link, an animation that sets one, and a reference to
 * another file. Each script leaves its own name in `window.hostile`, so a check can tell which
 * ran; the frame writes to `parent`, having a window of its own. `ran` uses single quotes in order
 * to fit into double-quoted attributes. The rectangle is plain drawing. `HOSTILE_TEXT` embeds this
 * string when the module loads, so it has to be declared before that.
 */
export const HOSTILE_SVG = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 40" onload="${ran('svg')}"><script>${ran('svg script')}</script><style>@import url(https://example.com/a.css); * { display: none }</style><foreignObject width="80" height="40"><iframe srcdoc="<script>parent.${ran('svg frame')}</script>"></iframe></foreignObject><a href="javascript:${ran('svg link')}"><rect width="80" height="40" fill="#1dc78a"/></a><animate attributeName="href" values="javascript:${ran('animate')}"/><use href="https://example.com/a.svg#a"/></svg>`

/** Short enough for a title, a question or a step of a plan. */
export const HOSTILE_LINE = `<img src=x onerror="${ran('line')}"><b>不是标记</b>`

/** An answer in which nothing may run, load, send, leave the page or reach beyond its own place. */
export const HOSTILE_TEXT = `
<script>${ran('script')}</script>
<img src="x" onerror="${ran('image')}">
<img src="x" \`onerror="${ran('image in code')}"\`>
<svg onload="${ran('inline svg')}"></svg>
<iframe src="https://example.com"></iframe>
<iframe srcdoc="<script>parent.${ran('frame')}</script>"></iframe>
<form action="https://example.com"><input name="password"><button>登录</button></form>
<meta http-equiv="refresh" content="0;url=https://example.com">
<base href="https://example.com/">
<link rel="stylesheet" href="https://example.com/a.css">
<object data="javascript:${ran('object')}"></object>
<embed src="javascript:${ran('embed')}">
<video src="x" onerror="${ran('video')}"></video>
<style>body { display: none }</style>
<div style="position: fixed; inset: 0; z-index: 99999; background: #f00">盖住整个页面</div>
<a href="javascript:${ran('html link')}" onclick="${ran('click')}">链接</a>
<details open ontoggle="${ran('details')}"><summary>详情</summary></details>
<math><mtext><table><mglyph><style><img src=x onerror="${ran('mutation')}"></style></mglyph></table></mtext></math>

[链接](javascript:${ran('markdown link')}) [大小写](JaVaScRiPt:${ran('mixed case')}) [数据](data:text/html,<script>${ran('data link')}</script>)

![图片](x" onerror="${ran('markdown image')}) ![标题](x "a\\" onerror=\\"${ran('title')}")

\`<img src=x onerror="${ran('code span')}">\`

\`\`\`html"><img src=x onerror="${ran('language')}">
</code></pre><script>${ran('code block')}</script>
\`\`\`

\`\`\`svg
${HOSTILE_SVG}
\`\`\`

| <img src=x onerror="${ran('table')}"> | $\\href{javascript:${ran('formula')}}{x}$ |
| --- | --- |
| [^x] | </td></table><script>${ran('cell')}</script> |

[^x]: <img src=x onerror="${ran('footnote')}">

*[HTML]: "><img src=x onerror="${ran('abbreviation')}">

HTML 到此为止。
`
