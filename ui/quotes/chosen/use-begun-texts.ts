import { useState } from 'react'

export type BegunText = {
  text: string
  write(text: string): void
  /** It has gone where it belongs; what was typed since stays. */
  done(text: string): void
}

/** What was begun about each quote: whoever closes the window in the middle of a sentence finds it again. */
export function useBegunTexts(): (key: string) => BegunText {
  const [texts, setTexts] = useState<Readonly<Record<string, string>>>({})
  return key => ({
    text: texts[key] ?? '',
    write: text => setTexts(known => ({ ...known, [key]: text })),
    done: text => setTexts(known => (known[key] === text ? { ...known, [key]: '' } : known)),
  })
}
