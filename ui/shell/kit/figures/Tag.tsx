import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../buttons/Icon'
import type { NoticeType } from '../notices/Notice'

/** A state or a number in one or two words. */
export function Tag({ type, icon, children }: { type?: NoticeType; icon?: LucideIcon; children: ReactNode }) {
  return (
    <span className={type ? `tag ${type}` : 'tag'}>
      {icon && <Icon of={icon} />}
      {children}
    </span>
  )
}
