const endOfChain = 0xfffffffa

/** The streams of the container in which older office programs kept their documents. */
export function compoundStreams(file: Buffer): Map<string, Buffer> {
  const sectorSize = 2 ** file.readUInt16LE(30)
  const smallSize = 2 ** file.readUInt16LE(32)
  const smallest = file.readUInt32LE(56)
  const sector = (number: number) => file.subarray((number + 1) * sectorSize, (number + 2) * sectorSize)

  const chain = (start: number, table: readonly number[]): number[] => {
    const numbers: number[] = []
    for (let next = start; next < endOfChain; next = table[next] ?? endOfChain) {
      numbers.push(next)
      if (numbers.length > table.length) throw new Error('A chain of sectors without an end.')
    }
    return numbers
  }
  const numbersIn = (bytes: Buffer) => Array.from({ length: bytes.length >> 2 }, (_, at) => bytes.readUInt32LE(at * 4))

  const tableSectors = numbersIn(file.subarray(76, 512))
  let left = Math.min(file.readUInt32LE(72), file.length / sectorSize)
  for (let next = file.readUInt32LE(68); next < endOfChain && left > 0; left--) {
    const numbers = numbersIn(sector(next))
    next = numbers.pop()!
    tableSectors.push(...numbers)
  }
  const table = tableSectors.filter(number => number < endOfChain).flatMap(number => numbersIn(sector(number)))
  const stream = (start: number) => Buffer.concat(chain(start, table).map(sector))

  const entries = stream(file.readUInt32LE(48))
  const smallTable = numbersIn(stream(file.readUInt32LE(60)))
  const small = stream(entries.readUInt32LE(116))
  const found = new Map<string, Buffer>()
  for (let at = 128; at + 128 <= entries.length; at += 128) {
    if (entries[at + 66] !== 2) continue
    const name = entries.toString('utf16le', at, at + Math.max(0, entries.readUInt16LE(at + 64) - 2))
    const start = entries.readUInt32LE(at + 116)
    const size = entries.readUInt32LE(at + 120)
    const bytes =
      size >= smallest
        ? stream(start)
        : Buffer.concat(
            chain(start, smallTable).map(number => small.subarray(number * smallSize, (number + 1) * smallSize)),
          )
    found.set(name, bytes.subarray(0, size))
  }
  return found
}
