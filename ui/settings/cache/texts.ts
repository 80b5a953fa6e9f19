import { onShopClock } from '../../shell/words/shop-clock'

export function sizeText(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  if (bytes < 1_048_576) return `${(bytes / 1024).toFixed(1)} KB`
  return `${(bytes / 1_048_576).toFixed(1)} MB`
}

export function momentText(moment: string): string {
  const at = onShopClock(moment)
  return moment && !Number.isNaN(at.getTime()) ? at.toLocaleString('pt-BR') : 'Ainda não executada'
}
