import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { Icon } from '../buttons/Icon'
import { Kbd } from '../buttons/Kbd'
import { Tag } from '../figures/Tag'

export type MenuEntryProps = ComponentProps<'button'> & {
  icon?: LucideIcon
  /** A quiet line under the words. */
  small?: ReactNode
  shortcut?: string
  /** How many there are, or what it makes. */
  tag?: string
  /** What it costs, at the end of its line. */
  amount?: string
}

/** One of the things in a `.menu`. */
export const MenuEntry = ({ icon, small, shortcut, tag, amount, children, ...button }: MenuEntryProps) => (
  <button type="button" {...button}>
    {icon && <Icon of={icon} />}
    {small ? (
      <span className="two">
        {children}
        <small>{small}</small>
      </span>
    ) : (
      children
    )}
    <Kbd>{shortcut}</Kbd>
    {tag && <Tag>{tag}</Tag>}
    {amount && <b className="amount">{amount}</b>}
  </button>
)
