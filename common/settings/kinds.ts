/** The Host's value holds on every register of the company; any other setting is this computer's own. */
type Manager = 'company' | 'computer'

type Kind =
  | { kind: 'text' | 'switch' | 'color' | 'json' }
  | { kind: 'number'; least: number; most?: number; decimals: number }
  | { kind: 'choice'; allowed: readonly string[] }

export type Setting = Kind & {
  manager: Manager
  /** What it holds until somebody changes it. Without this the row is made by its first writer and reads as empty. */
  start?: string
  /** The page neither sees nor writes it. */
  hidden?: true
  /** Moreover it lies in the file as this computer's protected storage seals it. */
  secret?: true
  /** How and when something last went: it is kept in memory, and stored with the next change of anything else. */
  moment?: true
  /** It may hold thousands of records: it is read by its own key alone. */
  bulk?: true
}

const kindsOf = <By extends Manager>(manager: By) => ({
  text: (start?: string) => ({ kind: 'text', manager, start }) as const,
  /** On until it is switched off. */
  on: { kind: 'switch', manager, start: '1' } as const,
  /** Off until it is switched on. */
  off: { kind: 'switch', manager, start: '0' } as const,
  number: (start: number, least: number, most?: number, decimals = 0) =>
    ({ kind: 'number', manager, start: String(start), least, most, decimals }) as const,
  /** The first one is the default. */
  choice: <const Allowed extends readonly [string, ...string[]]>(...allowed: Allowed) =>
    ({ kind: 'choice', manager, start: allowed[0], allowed }) as const,
  color: (start: string) => ({ kind: 'color', manager, start }) as const,
  json: (start?: string) => ({ kind: 'json', manager, start }) as const,
})

export const company = kindsOf('company')

export const computer = {
  ...kindsOf('computer'),
  hidden: (start?: string) => ({ kind: 'text', manager: 'computer', start, hidden: true }) as const,
  moment: (start?: string) => ({ kind: 'text', manager: 'computer', start, moment: true }) as const,
  bulk: { kind: 'json', manager: 'computer', hidden: true, bulk: true } as const,
  secret: (start?: string) => ({ kind: 'text', manager: 'computer', start, hidden: true, secret: true }) as const,
}
