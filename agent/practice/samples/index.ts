/*
 * Gathers the samples into one record of file name and content. Texts come from `TEXTS`, `LETTER`
 * and `FILM` are taken as they are, and the makers build the rest anew on every call.
 */
import { makeDocx, paragraph } from './office/makeDocx'
import { makePptx } from './office/makePptx'
import { makeXlsx } from './office/makeXlsx'
import { pack } from './office/openXml'
import { makePdf } from './makePdf'
import { makePicture } from './makePicture'
import { makeSound } from './makeSound'
import { FILM, LETTER } from './recorded'
import { TEXTS } from './texts'

const REPORT =
  paragraph('开放日报告', 44) +
  paragraph('三天里来了 358 位读者，借出 259 本书。') +
  paragraph('海报贴在走廊，网页收到了报名。')

/** One file of every kind that the program can show, by their names. */
export async function makeSamples(): Promise<Record<string, string | Buffer>> {
  // `TEXTS` is spread first, which keeps its first file at the head of the record; the zip packs
  // the same texts once more.
  return {
    ...TEXTS,
    'picture.png': makePicture(),
    'brochure.pdf': makePdf(3),
    'report.docx': await makeDocx(REPORT),
    'budget.xlsx': await makeXlsx({
      预算: [
        ['项目', '数量', '单价'],
        ['海报', 20, 12.5],
        ['邀请函', 150, 0.8],
      ],
      读者: [
        ['日期', '人数'],
        ['周一', 120],
      ],
    }),
    'slides.pptx': await makePptx(['图书馆开放日', '欢迎光临']),
    'letter.doc': LETTER,
    'melody.wav': makeSound(),
    'film.webm': FILM,
    'sources.zip': await pack(TEXTS),
  }
}
