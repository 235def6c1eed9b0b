/** False for bytes that no text holds. All beyond ASCII may belong to one. */
export const isPrintableTextBytes = (bytes: Uint8Array): boolean =>
  bytes.every((byte) => (byte >= 32 && byte !== 127) || byte === 9 || byte === 10 || byte === 13)
