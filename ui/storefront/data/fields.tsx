import type { ReactNode } from 'react'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { useStoreForm } from '../form'

/** One of the store's switches, which the cloud keeps as 1 or 0. */
export function StoreSwitch({
  name,
  title,
  hint,
  wide,
}: {
  name: string
  title: ReactNode
  hint?: ReactNode
  wide?: boolean
}) {
  const { config, set, isEdited } = useStoreForm()
  return (
    <Setting title={title} hint={hint} wide={wide} changed={isEdited(name)}>
      <OnOff name={name} on={Number(config[name] ?? 0) !== 0} onChange={on => set(name, on ? 1 : 0)} />
    </Setting>
  )
}
