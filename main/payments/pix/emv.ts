/**
 * Writes and reads the text behind a Pix code, a chain of fields that each carry their own length.
 * A writer joins the results of pixEmvField and closes them with pixCrc16. On the way back
 * validatePixPayload passes the text to readPayload, which splits the outer level, compares the
 * checksum and runs the same parser over the nested fields to find the account and its key. The
 * parser and the checks refuse by throwing; validatePixPayload turns that into a result.
 */
const bcbPix = 'BR.GOV.BCB.PIX'

/** Two digits of id, two of length, the value. The length counts bytes: an "é" has two. */
export function pixEmvField(id: string, value: string): string {
  if (!/^\d{2}$/.test(id)) throw new Error('Identificador EMV inválido.')
  const length = Buffer.byteLength(value)
  if (length > 99) throw new Error('Campo Pix excedeu 99 bytes.')
  // For example, id 59 with "JOÃO" gives 5905JOÃO: four letters, but five bytes.
  return `${id}${String(length).padStart(2, '0')}${value}`
}

/** CRC-16/CCITT-FALSE, as every payload ends with it. */
export function pixCrc16(text: string): string {
  let crc = 0xffff
  for (const byte of Buffer.from(text)) {
    crc ^= byte << 8
    // The mask keeps the register at 16 bits, since shifts in JavaScript work on 32.
    for (let bit = 0; bit < 8; bit++) crc = (crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1) & 0xffff
  }
  return crc.toString(16).toUpperCase().padStart(4, '0')
}

type Level = Record<string, string>

/** The fields of one level, by id. */
function pixParseEmv(text: string): Level {
  const bytes = Buffer.from(text.trim())
  const fields: Level = {}
  for (let at = 0; at < bytes.length; ) {
    if (bytes.length - at < 4) throw new Error('Pix Copia e Cola incompleto.')
    // In latin1 each byte is one sign, so a head that cuts into an accented letter still has four
    // signs and fails the test for digits.
    const head = bytes.toString('latin1', at, at + 4)
    if (!/^\d{4}$/.test(head)) throw new Error('Estrutura EMV inválida.')
    const id = head.slice(0, 2)
    // With 5303986 at the start, the head is 5303 and the field ends at 4 + 3 = 7, where the next
    // one begins.
    const end = at + 4 + Number(head.slice(2))
    if (end > bytes.length) throw new Error('Tamanho de campo Pix inválido.')
    if (Object.hasOwn(fields, id)) throw new Error('Campo EMV duplicado.')
    fields[id] = bytes.toString('utf8', at + 4, end)
    at = end
  }
  return fields
}

type MerchantAccount = { id: string; fields: Level; gui: string; isBcbPix: boolean }

/** Who may receive the money: a payload can name several schemes. */
function pixMerchantAccountCandidates(level: Level): MerchantAccount[] {
  return Object.entries(level).flatMap(([id, value]) => {
    if (Number(id) < 26 || Number(id) > 51 || !value) return []
    try {
      const fields = pixParseEmv(value)
      const gui = (fields['00'] ?? '').trim()
      return gui ? [{ id, fields, gui, isBcbPix: gui.toUpperCase() === bcbPix }] : []
    } catch {
      // An account that cannot be read is passed over, so that another scheme in the same payload
      // can still be used.
      return []
    }
  })
}

export type PixPayload = {
  valid: true
  fields: Level
  merchantAccount: Level
  merchantAccountField: string
  merchantAccountGui: string
  isBcbPix: boolean
  additional: Level
  key: string
  dynamic: boolean
}
export type PixCheck = PixPayload | { valid: false; error: string }

/** Reads a "Copia e Cola". Never throws: what is wrong with it comes back as a sentence. */
export function validatePixPayload(given: unknown, { requireBcbPix = true } = {}): PixCheck {
  try {
    return { valid: true, ...readPayload(String(given ?? '').trim(), requireBcbPix) }
  } catch (error) {
    return { valid: false, error: (error as Error).message }
  }
}

function readPayload(text: string, requireBcbPix: boolean): Omit<PixPayload, 'valid'> {
  if (text.length < 20) throw new Error('Pix Copia e Cola vazio ou incompleto.')
  const fields = pixParseEmv(text)
  if (fields['00'] !== '01') throw new Error('Formato Pix não reconhecido.')
  if (fields['63']?.length !== 4) throw new Error('CRC do Pix ausente.')
  if (text.lastIndexOf('6304') !== text.length - 8) throw new Error('CRC do Pix fora da posição correta.')
  // The checksum covers its own head, 6304, so just the last four signs are cut off before it is
  // worked out again.
  if (pixCrc16(text.slice(0, -4)) !== fields['63'].toUpperCase()) throw new Error('CRC do Pix inválido.')

  const candidates = pixMerchantAccountCandidates(fields)
  // The ids 26 to 51 come out of the object in rising order, so without a central bank account the
  // lowest one is taken.
  const account = candidates.find(({ isBcbPix }) => isBcbPix) ?? candidates[0]
  if (!account) throw new Error('Dados da conta de recebimento Pix ausentes.')
  if (requireBcbPix && !account.isBcbPix) throw new Error('Identificador Pix do Banco Central ausente.')
  const key = account.fields['01'] ?? ''
  return {
    fields,
    merchantAccount: account.fields,
    merchantAccountField: account.id,
    merchantAccountGui: account.gui,
    isBcbPix: account.isBcbPix,
    additional: fields['62'] ? pixParseEmv(fields['62']) : {},
    key,
    dynamic: Object.hasOwn(account.fields, '25') || fields['01'] === '12' || (!key && account.isBcbPix),
  }
}
