/** Each page shows its number; the characters after it need the maps that readers bring along. */
export function makePdf(pages: number): Buffer {
  // Object n stands at index n - 1, and the references rely on it. Six fixed objects come first,
  // then two for each page, so three pages are objects 7, 9 and 11.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages}/Kids[${Array.from({ length: pages }, (_, index) => `${7 + index * 2} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[5 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>/DW 1000/FontDescriptor 6 0 R>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0/Ascent 880/Descent -120/CapHeight 880/StemV 93>>',
  ]
  for (let page = 1; page <= pages; page++) {
    const text = `BT /F1 48 Tf 72 700 Td (Page ${page}) Tj /F2 36 Tf 0 -60 Td <8BBE8BA1> Tj ET`
    // The length is read before the push: at page 1 it is 6, so the page becomes object 7 and
    // points to its content, object 8.
    objects.push(
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents ${objects.length + 2} 0 R/Resources<</Font<</F1 3 0 R/F2 4 0 R>>>>>>`,
      `<</Length ${text.length}>>stream\n${text}\nendstream`,
    )
  }
  let pdf = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // String lengths serve as byte offsets, which holds because everything written is ASCII.
    const place = pdf.length
    pdf += `${index + 1} 0 obj${object}endobj\n`
    // An entry has to be exactly 20 bytes long, hence the space before the line break.
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const start = pdf.length
  pdf += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  return Buffer.from(
    `${pdf}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${start}\n%%EOF`,
  )
}
