import { type Fields, textOf } from '../../../common/fields'
import { parseProductAttributes } from '../../../common/pricing/fractions'

const plain = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[\s/·|-]+/g, ' ')

/** "Tam.: M · Cor: Azul", after the size's own name where that says more than size and colour. */
export function variantDescription(variant: Fields): string {
  const attributes = parseProductAttributes(variant)
  const [name, color, size] = [variant.name, attributes.color, attributes.size].map(textOf) as [string, string, string]
  const repeats = [color, size, `${color} ${size}`, `${size} ${color}`].map(plain).includes(plain(name))
  return [name && !repeats && name, size && `Tam.: ${size}`, color && `Cor: ${color}`].filter(Boolean).join(' · ')
}
