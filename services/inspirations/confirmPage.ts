/*
 * Builds the small bilingual pages that a browser shows in place of a phone: choose a collection,
 * confirmed, or no longer valid. The scan routes decide which one is sent.
 */
import { COLLECTIONS } from './pockets'

const page = (content: string) =>
  `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Inspiration Pocket</title><style>body{max-width:26em;margin:12vh auto;padding:0 1.5em;font:17px/1.6 system-ui;color:#0f172a}button{display:block;width:100%;margin:.7em 0;padding:.8em 1em;border:1px solid #cbd5e1;border-radius:12px;background:#fff;font:inherit;text-align:left;cursor:pointer}button:hover{border-color:#0a8a5e;background:#e7f8f1}small{color:#566479}</style>${content}`

/** What a phone would show after the scan. */
export const confirmPage = () =>
  page(
    `<h1>打开谁的灵感？<br><small>Whose inspirations?</small></h1><form method="post">${Object.entries(
      COLLECTIONS,
    )
      .map(
        ([key, { name }]) =>
          `<button name="collection" value="${key}">${name[0]}<br><small>${name[1]}</small></button>`,
      )
      .join('')}</form>`,
  )

export const confirmedPage = () =>
  page('<h1>授权成功<br><small>Authorised. Go back to the program.</small></h1>')

export const stalePage = () =>
  page(
    '<h1>二维码已失效<br><small>This code has run out or was used. Refresh it in the program.</small></h1>',
  )
