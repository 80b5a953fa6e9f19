import type { JsonRecord } from '../../../common/json'

/** Something that the Host, the company's phones or the cloud want this register to do. */
export type RemoteCommand = {
  /** 0 where the cloud named none: such a command cannot be known again. */
  id: number
  type: string
  payload: JsonRecord
}

/** What a command came to, as whoever sent it reads it. */
export type CommandResult = JsonRecord

/** What the exchange with the cloud is called that follows a command, by who or what it was for. */
export const exchangeReasons = {
  cash: 'do comando de caixa do Host',
  sale: 'do comando de venda do Host',
  phone: 'da alteração recebida pelo aplicativo Android',
} as const

/** What a command may need of the exchange before it can go on. */
export type Exchange = {
  /** Reads from the cloud what changed of the goods, and of their stock. */
  fetchCatalog(): Promise<unknown>
}

type Common = {
  /** Goods that it names may have come into the catalog a moment ago: that is fetched first. */
  freshCatalog?: true
  /**
   * What cannot be undone, paper and notices, once the command is stored. What it answers is added to the result. It fails
   * alone: the command is done. If the program dies meanwhile, it runs once more.
   */
  afterwards?(
    result: CommandResult,
    payload: JsonRecord,
    exchange: Exchange,
  ): CommandResult | undefined | Promise<CommandResult | undefined>
  /** Whose screens show what it changed; those of sales and goods where nothing is said. */
  screens?: readonly string[]
  /** Why this register exchanges with the cloud next; without a reason nothing of it has to travel at once. */
  exchange?: keyof typeof exchangeReasons
}

/** Done in one transaction, whole or not at all. `mark` names this command and no other. */
type Stored = { run(payload: JsonRecord, mark: string): CommandResult; outside?: never }

/** Waits for printers, card machines or the tax office, so it keeps its own transactions. Doing it twice does no harm. */
type Outside = { outside(payload: JsonRecord): Promise<CommandResult>; run?: never }

export type RemoteCommandHandler = Common & (Stored | Outside)

/**
 * What a subsystem does when others ask for it, by the type of the command. It stands in the subsystem's `commands.ts`, and
 * `main/program/commands.ts` lists it.
 */
export type CommandHandlers = Record<string, RemoteCommandHandler>
