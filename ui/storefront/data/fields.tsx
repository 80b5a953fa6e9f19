import type { ReactNode } from 'react'
import { isSet } from '../../../common/fields'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { useStoreForm } from '../form'

/** One of the store's switches, which the cloud keeps as 1 or 0. */
export function StoreSwitch({
  name,
  title,
  hint,
  wide,
  usuallyOn,
}: {
  name: string
  title: ReactNode
  hint?: ReactNode
  wide?: boolean
  /** Anything but a 0 is on. */
  usuallyOn?: boolean
}) {
  const { config, set, isEdited } = useStoreForm()
  const value = config[name]
  return (
    <Setting title={title} hint={hint} wide={wide} changed={isEdited(name)}>
      <OnOff
        name={name}
        on={usuallyOn ? Number(value ?? 1) !== 0 : isSet(value)}
        onChange={on => set(name, on ? 1 : 0)}
      />
    </Setting>
  )
}
