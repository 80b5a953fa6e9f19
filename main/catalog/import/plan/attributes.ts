/** Names of one model compared: no accents, no capitals, but every sign that may be part of a code. */
export const foldKey = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toUpperCase()
    .replace(/\s+/g, ' ')
    .trim()

export const cleanText = (text: string): string => text.replace(/\s+/g, ' ').replace(/^[\s/-]+|[\s/-]+$/g, '')

const sizes = ['XGG', 'GGG', 'GG', 'XG', 'XXL', 'XL', 'PP', 'P', 'M', 'G', 'UNICO', 'UNICA', '[2-9]\\d-[2-9]\\d']

const colors = [
  'AZUL MARINHO',
  'AZUL BEBE',
  'ROSA BEBE',
  'VERDE MILITAR',
  'VERDE AGUA',
  'OFF WHITE',
  'PRETO',
  'PRETA',
  'BRANCO',
  'BRANCA',
  'VERMELHO',
  'VERMELHA',
  'AMARELO',
  'AMARELA',
  'MESCLA',
  'CINZA',
  'BEGE',
  'NUDE',
  'MARROM',
  'ROSA',
  'AZUL',
  'VERDE',
  'VINHO',
  'ROXO',
  'ROXA',
  'LILAS',
  'RUBI',
  'PINK',
  'SALMAO',
  'CORAL',
  'LARANJA',
  'CHOCOLATE',
  'PEROLA',
  'V[1-9]\\d*',
]

// "M/M" is a sleeve and "25GR" a weight: a size stands alone.
const size = new RegExp(`(?:^|[ -])(${sizes.join('|')})(?=$|[ -])`)
const color = new RegExp(`(?:^|[ /-])(${colors.join('|')})(?=$|[ /-])`)
const numericSize = /(?:^|[ -])TAM(?:ANHO)?[. :-]*(\d{1,2})(?!\d)| ([2-6][02468])$/

/** Parts a product's name into the model and its size and colour. */
export function inferAttributes(name: string): { base: string; size: string; color: string } {
  let text = foldKey(name)
  const cut = (pattern: RegExp): string => {
    const found = pattern.exec(text)
    if (!found) return ''
    text = `${text.slice(0, found.index)} ${text.slice(found.index + found[0].length)}`
    return found[1] ?? found[2] ?? ''
  }
  const sizeFound = cut(size) || cut(numericSize)
  const colorFound = cut(color)
  return { base: cleanText(text).replace(/\/ \//g, ' ').replace(/ +/g, ' ').trim(), size: sizeFound, color: colorFound }
}
