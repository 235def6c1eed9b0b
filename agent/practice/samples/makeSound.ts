/**
 * Computes sine tones one after another and writes them as samples behind a 44-byte header, whose
 * sizes are settled beforehand.
 */
const RATE = 8_000
const HEADER_SIZE = 44
const NOTES = [262, 330, 392, 523]
const NOTE_SECONDS = 0.3

/** A few notes that fade away, as WAV. */
export function makeSound(): Buffer {
  // 2400 samples for each note, so the four notes take 19200 bytes.
  const length = RATE * NOTE_SECONDS
  const size = NOTES.length * length * 2
  const sound = Buffer.alloc(HEADER_SIZE + size)
  sound.write('RIFF\0\0\0\0WAVEfmt ')
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.writeUInt32LE(16, 16)
  // Plain samples on one channel, 16 bits each.
  sound.writeUInt16LE(1, 20)
  sound.writeUInt16LE(1, 22)
  sound.writeUInt32LE(RATE, 24)
  sound.writeUInt32LE(RATE * 2, 28)
  sound.writeUInt16LE(2, 32)
  sound.writeUInt16LE(16, 34)
  sound.write('data', 36)
  sound.writeUInt32LE(size, 40)
  for (const [index, pitch] of NOTES.entries())
    for (let at = 0; at < length; at++) {
      // The last factor falls from 1 towards 0, and the peak of 12000 fits into 16 bits.
      const wave = Math.sin((2 * Math.PI * pitch * at) / RATE) * (1 - at / length)
      sound.writeInt16LE(Math.round(wave * 12_000), HEADER_SIZE + (index * length + at) * 2)
    }
  return sound
}
