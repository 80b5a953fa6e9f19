const isFigure = (sign: string | undefined) => sign !== undefined && sign >= '0' && sign <= '9'

/**
 * Whether somebody may mean a product by these parts of its name, category or brand; both texts are folded. Codes are no
 * part of that text, and a number counts whole: "350" is "Cola 350 ml", "50" is not. The piece of a code that a scanner
 * left over must never sell anything.
 */
export function isMeant(words: string, search: string): boolean {
  if (/[a-z]/.test(search)) return search.split(/\s+/).every(word => words.includes(word))
  for (let at = words.indexOf(search); at >= 0; at = words.indexOf(search, at + 1))
    if (!isFigure(words[at - 1]) && !isFigure(words[at + search.length])) return true
  return false
}
