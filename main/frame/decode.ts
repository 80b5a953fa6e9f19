/** The text of a file from elsewhere, in whatever alphabet: programs in Brazil still write that of old Windows. */
export function decode(file: Buffer): string {
  const wide =
    file.length > 1 && (file.readUInt16LE(0) === 0xfeff ? 'utf-16le' : file.readUInt16BE(0) === 0xfeff && 'utf-16be')
  if (wide) return new TextDecoder(wide).decode(file)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(file)
  } catch {
    // Node's own decoder leaves control characters in the places of these signs.
    return file.toString('latin1').replace(/[\u0080-\u009f]/g, sign => ownSigns[sign.charCodeAt(0) - 0x80]!)
  }
}

/** What old Windows has in the places from 128 to 159. */
const ownSigns = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ'

/** A text that was saved in that alphabet: what it lacks has become a "?". */
export const throughWindows = (text: string): string =>
  text.replace(/[^\u0000-\u007f\u00a0-\u00ff]/g, sign => (ownSigns.includes(sign) ? sign : '?'))
