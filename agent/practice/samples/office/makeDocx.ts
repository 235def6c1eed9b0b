/*
 * Builds a small word-processing package: one A4 document with the given paragraphs and a link at
 * its end. `paragraph` makes markup for `body`, and its text goes in unescaped, so it has to be
 * valid XML.
 */
import { OFFICE, XML, contentTypes, pack, relationships } from './openXml'

/** @param body paragraphs in the document's own language */
export function makeDocx(body: string, link = 'https://example.com/'): Promise<Buffer> {
  return pack({
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
    }),
    '_rels/.rels': relationships([['officeDocument', 'word/document.xml']]),
    'word/_rels/document.xml.rels': relationships([['hyperlink', link]]),
    'word/document.xml':
      `${XML}<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="${OFFICE}">` +
      `<w:body>${body}<w:p><w:hyperlink r:id="rId1"><w:r><w:t>a link</w:t></w:r></w:hyperlink></w:p>` +
      '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440"/></w:sectPr>' +
      '</w:body></w:document>',
  })
}

/**
 * Sizes are in half-points: 24 makes 12 pt, 44 makes 22 pt.
 */
export const paragraph = (text: string, size = 24): string =>
  `<w:p><w:r><w:rPr><w:sz w:val="${size}"/></w:rPr><w:t>${text}</w:t></w:r></w:p>`
