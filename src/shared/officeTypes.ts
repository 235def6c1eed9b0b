const OPEN = 'application/vnd.openxmlformats-officedocument'

/** Media types of office documents, by extension. */
export const OFFICE_TYPES = {
  docx: `${OPEN}.wordprocessingml.document`,
  doc: 'application/msword',
  xlsx: `${OPEN}.spreadsheetml.sheet`,
  xls: 'application/vnd.ms-excel',
  pptx: `${OPEN}.presentationml.presentation`,
  ppt: 'application/vnd.ms-powerpoint',
}
