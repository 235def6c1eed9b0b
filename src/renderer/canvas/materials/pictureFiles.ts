const MAX_FILE_SIZE = 10 * 1024 * 1024
const PICTURE_TYPES = ['image/jpeg', 'image/jpg', 'image/png', 'image/bmp']

/** What the file picker offers. */
export const PICTURE_ACCEPT = '.jpg,.jpeg,.png,.bmp'

export const isPicture = ({ type }: { type: string }): boolean => PICTURE_TYPES.includes(type)

export const isTooLarge = ({ size }: File): boolean => size > MAX_FILE_SIZE
