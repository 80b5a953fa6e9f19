/** Letter pairs that a text has, in 90 groups of which each is one bit. */
type Pairs = [low: number, middle: number, high: number]

function pairsOf(text: string): Pairs {
  let [low, middle, high] = [0, 0, 0]
  for (let at = 1; at < text.length; at++) {
    const group = (text.charCodeAt(at - 1) * 31 + text.charCodeAt(at) * 7) % 90
    if (group < 30) low |= 1 << group
    else if (group < 60) middle |= 1 << (group - 30)
    else high |= 1 << (group - 60)
  }
  return [low, middle, high]
}

/**
 * Tens of thousands of texts by id. A text that lacks a letter pair of a word does not hold the word, and that is read
 * from a few numbers side by side: only the others are looked through.
 */
export class SearchableTexts {
  #ids: number[] = []
  #texts: string[] = []
  #pairs = new Int32Array(3 * 1024)
  #places = new Map<number, number>()

  set(id: number, text: string): void {
    const place = this.#places.get(id) ?? this.#ids.length
    if (3 * place === this.#pairs.length) {
      const larger = new Int32Array(2 * this.#pairs.length)
      larger.set(this.#pairs)
      this.#pairs = larger
    }
    this.#places.set(id, place)
    this.#ids[place] = id
    this.#texts[place] = text
    this.#pairs.set(pairsOf(text), 3 * place)
  }

  /** Its place waits for it. */
  delete(id: number): void {
    const place = this.#places.get(id)
    if (place !== undefined) this.#ids[place] = 0
  }

  copy(): SearchableTexts {
    const copy = new SearchableTexts()
    copy.#ids = [...this.#ids]
    copy.#texts = [...this.#texts]
    copy.#pairs = this.#pairs.slice()
    copy.#places = new Map(this.#places)
    return copy
  }

  /** The ids of the texts that hold every one of these words. */
  withAll(words: readonly string[]): number[] {
    const ids = this.#ids
    const pairs = this.#pairs
    let [low, middle, high] = [0, 0, 0]
    for (const word of words.map(pairsOf)) {
      low |= word[0]
      middle |= word[1]
      high |= word[2]
    }
    const found: number[] = []
    for (let place = 0, at = 0; place < ids.length; place++, at += 3) {
      if ((pairs[at]! & low) !== low || (pairs[at + 1]! & middle) !== middle || (pairs[at + 2]! & high) !== high)
        continue
      const text = this.#texts[place]!
      if (ids[place]! > 0 && words.every(word => text.includes(word))) found.push(ids[place]!)
    }
    return found
  }
}
