import { normalizeUnit } from '../catalog/units'
import { textOf } from '../fields'
import type { PackageUnit } from './invoice'

/** How suppliers write their packages, what people call them and the unit code that stays. */
const packages: readonly { words: readonly string[]; label: string; unit: string }[] = [
  { words: ['PACOTE', 'PCT', 'PT'], label: 'pacote', unit: 'PCT' },
  { words: ['CAIXA', 'CX'], label: 'caixa', unit: 'CX' },
  { words: ['PECAS', 'PECA', 'PC'], label: 'pacote', unit: 'PC' },
  { words: ['FARDO', 'FDO', 'FD'], label: 'fardo', unit: 'FD' },
  { words: ['SACO', 'SC'], label: 'saco', unit: 'SC' },
  { words: ['GALAO', 'GL'], label: 'galão', unit: 'GL' },
  { words: ['BALDE', 'BD'], label: 'balde', unit: 'BD' },
  { words: ['BLISTER', 'BL'], label: 'blister', unit: 'BL' },
  { words: ['KIT', 'KT'], label: 'kit', unit: 'KIT' },
  { words: ['DUZIA', 'DZ'], label: 'dúzia', unit: 'DZ' },
]

const byLength = packages
  .flatMap(({ words, ...named }) => words.map(word => ({ word, ...named })))
  .sort((one, other) => other.word.length - one.word.length)

/** "CX12", "CX C/12" or "CAIXA COM 24": a unit that says how many it holds. */
export function detectIncomingPackageUnit(unit: unknown): PackageUnit | null {
  const sourceUnit = textOf(unit).toUpperCase()
  const compact = sourceUnit.normalize('NFD').replace(/[^A-Z0-9]/g, '')
  for (const { word, label, unit: keepUnit } of byLength) {
    if (!compact.startsWith(word)) continue
    const count = Number(/^(?:COM|C)?(\d{1,6})$/.exec(compact.slice(word.length))?.[1] ?? 0)
    if (count <= 1) continue
    return {
      detected: true,
      requiresConfirmation: true,
      sourceUnit,
      packageCode: word,
      packageLabel: label,
      keepUnit,
      suggestedSaleUnit: 'UN',
      unitsPerPackage: count,
      confidence: 'explicit_unit_suffix',
    }
  }
  return null
}

/** The unit code of a package, with or without its content: "CX" for "Caixa" and for "CX12"; nothing for what is none. */
export function packageUnitOf(unit: unknown): string {
  const code = normalizeUnit(unit, '')
  return detectIncomingPackageUnit(unit)?.keepUnit ?? byLength.find(({ word }) => word === code)?.unit ?? ''
}

/** Whether a unit means packages. "PC" alone is a piece far more often than a packet. */
export const isPackageUnit = (unit: unknown): boolean =>
  detectIncomingPackageUnit(unit) !== null || !['', 'PC'].includes(packageUnitOf(unit))
