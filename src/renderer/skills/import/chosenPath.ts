/**
 * The path of what the page's own file dialog gave. Of a folder it gives the files alone, each with its
 * place below that folder.
 */
export function chosenPath(file: File): string {
  const depth = Math.max(0, file.webkitRelativePath.split('/').filter(Boolean).length - 1)
  const parts = window.api.getFilePathForFile(file).split(/(?=[\\/])/)
  return parts.slice(0, Math.max(0, parts.length - depth)).join('')
}
