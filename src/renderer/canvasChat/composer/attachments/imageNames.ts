/**
 * Goes by the ending, in either case: 'A.JPG' passes, 'a.jpg.txt' doesn't.
 */
export const isImageName = (name: string) => /\.(png|jpe?g|gif|webp|bmp|svg)$/i.test(name)
