import { ChevronDown } from 'lucide-react'
import { type ComponentProps, useEffect, useState } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { AuthorizationPin } from '../dialogs/AuthorizationPin'

/** For an operator who may not do it alone: folded away, it opens by itself once it is asked for. */
export function OperatorPin({
  title,
  asked,
  refusal,
  ...pin
}: ComponentProps<typeof AuthorizationPin> & { title: string; asked: boolean }) {
  const [open, setOpen] = useState(false)
  useEffect(() => {
    if (asked) setOpen(true)
  }, [asked])
  return (
    <details open={open} onToggle={event => setOpen(event.currentTarget.open)}>
      <summary>
        {title}
        <Icon of={ChevronDown} />
      </summary>
      <AuthorizationPin {...pin} refusal={asked && open ? refusal : ''} />
    </details>
  )
}
