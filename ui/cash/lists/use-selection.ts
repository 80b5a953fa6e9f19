import { useEffect, useState } from 'react'

/** The closings chosen for one review. What is out of sight is not chosen either. */
export function useSelection<Key>(sight: string) {
  const [selected, setSelected] = useState<ReadonlySet<Key>>(new Set())
  const clear = () => setSelected(new Set())
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list is in sight.
  useEffect(clear, [sight])
  return {
    selected,
    clear,
    select: (keys: readonly Key[], on: boolean) =>
      setSelected(before => new Set(on ? [...before, ...keys] : [...before].filter(key => !keys.includes(key)))),
    hasAll: (keys: readonly Key[]) => keys.length > 0 && keys.every(key => selected.has(key)),
  }
}
