/** What a script of Windows said. Errors from before it chose its encoding arrive in UTF-16. */
export function decodeWindowsPrintOutput(output: Uint8Array | string): string {
  const plain = (text: string) =>
    text
      .replace(/^\uFEFF/, '')
      .replaceAll('\0', '')
      .trim()
  if (typeof output === 'string') return plain(output)
  const sample = output.subarray(0, 512)
  const zeros = sample.filter((byte, at) => at % 2 === 1 && byte === 0).length
  const wide = (output[0] === 0xff && output[1] === 0xfe) || zeros > sample.length / 8
  return plain(new TextDecoder(wide ? 'utf-16le' : 'utf-8').decode(output))
}
