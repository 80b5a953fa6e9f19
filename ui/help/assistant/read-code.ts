import { codeInWords } from '../../pos/cart/scanned-text'

/** No hand writes a whole code without such a rest. */
const restMs = 100

type Press = { key: string; timeStamp: number }

/** Hears what is typed, and says at the Enter which code a scanner has just read; "" when a hand wrote it all. */
export function createCodeEar(): (press: Press) => string {
  let [keys, since, at] = ['', 0, 0]
  return ({ key, timeStamp }) => {
    if (key === 'Enter') {
      const code = codeInWords(keys, keys, at - since)
      keys = ''
      return code
    }
    if (key.length > 1) return ''
    if (!keys || timeStamp - at > restMs) [keys, since] = ['', timeStamp]
    keys += key
    at = timeStamp
    return ''
  }
}
