import type { ReactNode } from 'react'

/** One line for each component, one column for each state. Hover, focus and press are drawn as if they were so. */
export function States({ of: columns, children }: { of: readonly string[]; children: ReactNode }) {
  return (
    <table className="states">
      <thead>
        <tr>
          <td />
          {columns.map(column => (
            <th key={column}>{column}</th>
          ))}
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  )
}

const forced = ['', 'hover', 'focus', 'press']

export function State({ name, rest, others }: { name: string; rest: ReactNode; others: readonly ReactNode[] }) {
  return (
    <tr>
      <th>{name}</th>
      {forced.map(state => (
        <td key={state} className={state}>
          {rest}
        </td>
      ))}
      {others.map((other, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a cell is known by its column.
        <td key={at}>{other}</td>
      ))}
    </tr>
  )
}
