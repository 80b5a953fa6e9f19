import { useEffect, useState } from 'react'

/** The closings chosen for one review: what is out of sight, or was reviewed meanwhile, is chosen no more. */
export function useSelection<Key>(sight: string, selectable: readonly Key[]) {
  const [chosen, setChosen] = useState<ReadonlySet<Key>>(new Set())
  const selected: ReadonlySet<Key> = new Set(selectable.filter(key => chosen.has(key)))
  const clear = () => setChosen(new Set())
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list is in sight.
  useEffect(clear, [sight])
  return {
    selected,
    allSelected: selected.size > 0 && selected.size === selectable.length,
    clear,
    select: (keys: readonly Key[], on: boolean) =>
      setChosen(before => new Set(on ? [...before, ...keys] : [...before].filter(key => !keys.includes(key)))),
  }
}
