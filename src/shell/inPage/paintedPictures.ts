/**
 * A drawing that stands in the address of a picture is painted by the host, whoever shows it. Runs in the
 * page before its own scripts, as text: it may use nothing from outside its body.
 */
export function paintedPictures(paintedAddress: (address: string) => string): void {
  const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!
  Object.defineProperty(HTMLImageElement.prototype, 'src', {
    ...source,
    set(this: HTMLImageElement, address: string) {
      source.set!.call(this, paintedAddress(String(address)))
    },
  })
  for (const { prototype } of [HTMLImageElement, SVGImageElement])
    prototype.setAttribute = function (name: string, value: string) {
      const isSource = /^(?:src|(?:xlink:)?href)$/i.test(name)
      Element.prototype.setAttribute.call(
        this,
        name,
        isSource ? paintedAddress(String(value)) : value,
      )
    }
}
