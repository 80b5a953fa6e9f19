/*
 * Drives TEF payments from outside, through the shop's channels, and checks both the answers and
 * the stored rows. Before each test a new shop is opened, its machine is replaced by a function
 * that reads the bridge's request file and writes the answer file, and a working configuration is
 * saved. Tests steer that function through answers and read from asked what reached the bridge.
 * The last test puts a real machine in its place and lets an actual program answer.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { RealMachine } from '../../../desktop/system/machine'
import { openShop, type Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { reverseCardPaymentsOfSale } from './reverse'

let shop: Shop
let bridgePath: string
/** What the bridge was asked, oldest first. */
let asked: Record<string, unknown>[]
/** What it answers: a record for its answer file, or a failure. */
let answers: (request: Record<string, unknown>) => object | string | Error | Promise<object>

beforeEach(async () => {
  shop = await openShop({ login: '1234' })
  bridgePath = join(shop.desktop.root, 'bridge.exe')
  // An empty file is enough: saving needs a bridge that exists, and the fake machine does not run
  // it.
  writeFileSync(bridgePath, '')
  asked = []
  // The request is recorded before this is called, so the first one is answered with T1 and the
  // second with T2.
  answers = () => ({ status: 'approved', transactionId: `T${asked.length}`, nsu: '77' })
  shop.machine.answer = async ({ program, args }) => {
    if (program !== bridgePath) return null
    // The bridge gets the paths of two files among its arguments: the fourth is the request to
    // read, the sixth the place for its answer.
    const request = JSON.parse(readFileSync(args[3]!, 'utf8'))
    asked.push(request)
    const answer = await answers(request)
    // Handed back instead of thrown, as a run that failed, and no answer file is written.
    if (answer instanceof Error) return answer
    // A string is written as it stands, which lets a test leave an answer that is no JSON.
    writeFileSync(args[5]!, typeof answer === 'string' ? answer : JSON.stringify(answer))
    return {}
  }
  await save({})
})
afterEach(() => shop.close())

const save = (change: object) =>
  shop.invoke('tef:config-save', { enabled: true, provider: 'paygo', bridgePath, twoPhaseEnabled: true, ...change })
/**
 * Installments and sale reference are out of shape on purpose: the bridge must see 24 instead of
 * 30, and aba1 without the space.
 */
const pay = (change: object = {}) =>
  shop.invoke('tef:pay', { paymentType: 'credit', amountCents: 1990, installments: 30, saleRef: 'aba 1', ...change })
const row = (id = 1) =>
  shop.db.prepare('SELECT * FROM tef_transactions WHERE id = ?').get(id) as Record<string, unknown>
const timeout = () => Object.assign(new Error('killed'), { code: 'ETIMEDOUT' })

describe('a payment', () => {
  test('is asked for once, however often its sale asks', async () => {
    // The second call starts while the first is still at the terminal and must join it. The later
    // call finds the finished payment and is marked as reused. In all three cases the bridge is
    // asked once.
    const [first, pressedTwice] = await Promise.all([pay(), pay()])
    expect(first).toMatchObject({ ok: true, status: 'approved', confirmationPending: true, providerReference: 'T1' })
    expect(pressedTwice.transactionId).toBe(first.transactionId)
    expect(await pay()).toMatchObject({ reused: true, confirmationPending: true, nsu: '77' })
    expect(asked).toMatchObject([
      { protocolVersion: 2, action: 'pay', installments: 24, saleRef: 'aba1', operator: { name: 'Dona Rita' } },
    ])
    // The terminal approved, but with two phases the payment stays pending until it is confirmed.
    expect(row()).toMatchObject({ status: 'pending_confirmation', confirmation_status: 'pending' })
    // Another amount and type make it a new payment, even for the same sale. Debit goes out with 1
    // installment, although 30 were asked for.
    await pay({ amountCents: 2000, paymentType: 'debit' })
    expect(asked[1]).toMatchObject({ installments: 1, amountCents: 2000 })
  })

  test('that nobody approved is never taken for a paid one', async () => {
    // A run that was killed, an answer that is no JSON, an empty one and an error without a
    // message: none of them tells whether the card was charged.
    for (const failure of [timeout(), '<html>', '', new Error('')]) {
      answers = () => failure
      await expect(pay()).rejects.toThrow()
      // Its confirmation fails, and that makes it no more certain.
      await expect(shop.invoke('tef:confirm', { transactionId: asked.length })).rejects.toThrow()
    }
    const payments = asked.filter(({ action }) => action === 'pay')
    // Four payments for four identical requests: one with an unknown outcome is not reused as if
    // it had been paid.
    expect(payments).toHaveLength(4)
    const pending = await shop.invoke('tef:pending')
    expect(pending).toMatchObject(Array(4).fill({ status: 'pending_confirmation', confirmationStatus: 'unknown' }))
    expect(await shop.invoke('tef:status')).toMatchObject({ pendingConfirmationCount: 4, requiresPendingReview: true })
  })

  test('that was refused says why and waits for nothing', async () => {
    // The bridge's own word for a refusal is stored as declined. That outcome is certain, so the
    // row is neither listed for review nor open to confirmation.
    answers = () => ({ status: 'negado', message: 'Saldo insuficiente' })
    await expect(pay()).rejects.toThrow('Saldo insuficiente')
    expect(row()).toMatchObject({ status: 'declined', confirmation_status: 'failed' })
    expect(await shop.invoke('tef:pending')).toEqual([])
    await expect(shop.invoke('tef:confirm', { transactionId: 1 })).rejects.toThrow('não está aguardando confirmação')
    await expect(shop.invoke('tef:reprint')).rejects.toThrow('Nenhuma transação TEF disponível')
  })

  test.each([
    [{ paymentType: 'cash' }, 'Tipo de pagamento TEF inválido.'],
    [{ paymentType: 'pix' }, 'O pagamento pix não está habilitado no TEF deste caixa.'],
    [{ amountCents: 10.5 }, 'Valor TEF inválido.'],
    [{ amountCents: 0 }, 'Valor TEF inválido.'],
  ])('%o is refused before the terminal is asked', async (change, message) => {
    // Only the PIX case depends on this; the others are refused under any configuration. No row
    // may be left behind, since nothing was asked of the terminal.
    await save({ pixEnabled: false })
    await expect(pay(change)).rejects.toThrow(message)
    expect(row()).toBeUndefined()
  })

  test('of a program that was closed waits for somebody to look', async () => {
    // A promise that does not settle keeps the payment at the terminal. It is therefore not
    // awaited; the poll waits until the bridge has been asked, and the upgrade then plays the next
    // start of the program.
    answers = () => new Promise(() => {})
    pay()
    await expect.poll(() => asked.length).toBe(1)
    upgrade(shop.db)
    expect(await shop.invoke('tef:pending')).toMatchObject([{ confirmationStatus: 'unknown', amountCents: 1990 }])
  })

  test('answers into no other company', async () => {
    answers = async () => {
      // The company changes while the terminal is busy. Even an approval must then write nothing,
      // so the row keeps the status it had before the question.
      state.databasePath = 'outra.db'
      return { status: 'approved' }
    }
    await expect(pay()).rejects.toThrow('A empresa foi trocada')
    expect(row()).toMatchObject({ status: 'pending' })
  })
})

describe('with its sale', () => {
  const saleStatus = (id: number) =>
    shop.db.prepare<[number], string>('SELECT payment_status FROM sales WHERE id = ?').pluck().get(id)
  const paymentStatus = () => shop.db.prepare('SELECT status FROM sale_payments ORDER BY id').pluck().all()

  // Stores an approved sale with one payment of 10 for each reference. The reference ties a
  // payment to its TEF transaction: T1 and T2 are what the default answers hand out.
  function storeSale(...references: string[]): number {
    const { lastInsertRowid } = shop.db
      .prepare(
        `INSERT INTO sales (number, subtotal, total, payment_method, payment_status, synced_at, created_at)
         VALUES (?, 20, 20, 'credit', 'approved', 'x', 'x')`,
      )
      .run(`V${references.join()}`)
    for (const reference of references)
      shop.db
        .prepare(
          `INSERT INTO sale_payments (sale_id, method_code, method_name, amount, external_payment_id, status, created_at)
           VALUES (?, 'credit', 'Crédito', 10, ?, 'approved', 'x')`,
        )
        .run(lastInsertRowid, reference)
    return Number(lastInsertRowid)
  }

  test('a confirmation that fails takes the sale out of the figures until all of it is confirmed', async () => {
    await pay()
    await pay({ amountCents: 5 })
    const saleId = storeSale('T1', 'T2')
    answers = () => ({ status: 'error', message: 'Sem comunicação' })
    // The second transaction fails twice so that its attempts can be counted. The sale and both of
    // its payments, three values in all, must leave the approved state.
    for (const transactionId of [1, 2, 2])
      await expect(shop.invoke('tef:confirm', { transactionId, saleId })).rejects.toThrow('Sem comunicação')
    expect([saleStatus(saleId), ...paymentStatus()]).toEqual(Array(3).fill('pending_confirmation'))
    expect(row(2)).toMatchObject({ confirmation_attempts: 2, last_confirmation_error: 'Sem comunicação' })

    answers = () => ({ status: 'approved' })
    // No sale is named this time: the transaction still knows it from the attempts that failed.
    await shop.invoke('tef:confirm', { transactionId: 1 })
    // One confirmed payment of two does not yet bring the sale back.
    expect([saleStatus(saleId), ...paymentStatus()]).toEqual([
      'pending_confirmation',
      'approved',
      'pending_confirmation',
    ])
    expect(await shop.invoke('tef:confirm', { providerReference: 'T2' })).toMatchObject({ status: 'approved', saleId })
    expect([saleStatus(saleId), ...paymentStatus()]).toEqual(Array(3).fill('approved'))
    const questions = asked.length
    // Confirming again succeeds without another question to the bridge.
    expect(await shop.invoke('tef:confirm', { transactionId: 2 })).toMatchObject({ reused: true })
    expect(asked).toHaveLength(questions)
  })

  test('a payment without a reference confirms nobody else’s', async () => {
    answers = timeout
    await expect(pay()).rejects.toThrow('O TEF excedeu o tempo de atendimento.')
    storeSale('')
    // The timed-out transaction has no reference, and neither has this payment. Were two empty
    // references taken for a match, the confirmation would turn this pending payment into an
    // approved one.
    shop.db.exec("UPDATE sale_payments SET status = 'pending'")
    answers = () => ({ status: 'approved' })
    await shop.invoke('tef:confirm', { transactionId: 1 })
    expect(paymentStatus()).toEqual(['pending'])
  })

  test('everything that it took is given back, and a failure leaves the rest for the next try', async () => {
    await pay()
    // The first payment still awaits its confirmation and can be undone; the second is made
    // without two phases and has to be cancelled.
    await save({ twoPhaseEnabled: false })
    await pay({ amountCents: 5 })
    const saleId = storeSale('T1', 'T2')
    shop.db.prepare('UPDATE tef_transactions SET sale_id = ?').run(saleId)
    answers = ({ action }) =>
      action === 'undo' ? { status: 'desfeito' } : { status: 'error', message: 'Pin Pad ocupado' }
    await expect(reverseCardPaymentsOfSale(saleId)).rejects.toThrow('Pin Pad ocupado')
    answers = () => ({ status: 'cancelado' })
    expect(await reverseCardPaymentsOfSale(saleId)).toMatchObject([{ transactionId: 2, status: 'cancelled' }])
    expect([row(1).status, row(2).status]).toEqual(['reversed', 'cancelled'])
    // The two payments are skipped. The first try undoes one and fails at the other, so the second
    // try asks only for the cancellation that is left.
    expect(asked.slice(2).map(({ action }) => action)).toEqual(['undo', 'cancel', 'cancel'])
    expect(await shop.invoke('tef:manager', { operation: 'cancel', transactionId: 2 })).toMatchObject({ reused: true })
  })
})

describe('the configuration', () => {
  test('belongs to the owner, because it names the program that is started', async () => {
    shop.login('5678')
    await expect(save({})).rejects.toThrow('Somente o proprietário ou um administrador')
  })

  test.each([
    [{ provider: 'sitef', bridgePath: 'x' }, 'Informe o endereço do servidor SiTef/Client Modular.'],
    [{ provider: 'sitef', serverAddress: '127.0.0.1' }, 'Informe o código da loja cadastrado no SiTef.'],
    [{ bridgePath: '' }, 'Informe o caminho do bridge TEF homologado.'],
    [{ bridgePath: 'bridge.exe' }, 'caminho absoluto'],
    [{ bridgePath: '\\\\servidor\\tef\\bridge.exe' }, 'não pode usar caminho de rede'],
    [{ bridgePath: '/bin/sh' }, 'precisa ser um executável .exe ou script local .ps1.'],
    [{ bridgePath: '/tmp/nenhum.exe' }, 'não encontrado no caminho configurado'],
  ])('%o is refused and changes nothing', async (change, message) => {
    // What is switched off may be unfinished.
    await save({ enabled: false, bridgePath: '', receivingAccountLabel: 'Centro' })
    // The label travels with each faulty change and shows whether anything was written: it must
    // still be the one saved before.
    await expect(save({ ...change, receivingAccountLabel: 'Norte' })).rejects.toThrow(message)
    expect(getSetting('tef_receiving_account_label')).toBe('Centro')
  })

  test('takes a bridge from its usual place where the named one is gone', async () => {
    const usual = join(shop.desktop.folder('appData'), 'PayGo', 'QuorvoTefBridge.exe')
    mkdirSync(join(usual, '..'), { recursive: true })
    writeFileSync(usual, '')
    // Clears the path stored before the test, so the one in the result must come from the search.
    await save({ enabled: false, bridgePath: '' })
    // The provider follows the bridge that was found, not the form. The terminal code loses its
    // space and signs, and a timeout of 5 is raised to 30.
    const { config } = await save({ provider: 'linx', bridgePath: '', terminalCode: 'CX 01;&', timeoutSeconds: 5 })
    expect(config).toMatchObject({ bridgePath: usual, provider: 'paygo', terminalCode: 'CX01', timeoutSeconds: 30 })
  })
})

test('a bridge that really runs', async () => {
  execFileSync(process.execPath, ['tests/tef-bridge.mjs', bridgePath])
  state.machine = new RealMachine()
  const inMood = async (mood: string, amountCents: number) => {
    // A file beside the bridge tells it how to behave in the next run. Each call uses another
    // amount, so that no earlier payment is reused.
    writeFileSync(`${bridgePath}.mood`, mood)
    return pay({ amountCents }).then(
      ({ status }) => status,
      (error: Error) => error.message,
    )
  }
  // As a program that was killed last week left it.
  const temp = shop.desktop.folder('temp')
  const left = join(temp, 'quorvo-tef-1.response.json')
  writeFileSync(left, '{"cardNumber":"4111111111111111"}')
  // Dated one second after the start of 1970, old enough for any age limit.
  utimesSync(left, 1, 1)
  expect(await shop.invoke('tef:test')).toMatchObject({ status: 'approved', message: 'Pin Pad de teste pronto' })
  expect(await inMood('approve', 1)).toBe('approved')
  expect(await inMood('refuse', 2)).toBe('Saldo insuficiente')
  expect(await inMood('fail', 3)).toBe('Pin Pad desconectado ao ler •••• 1111')
  expect(await inMood('flood', 4)).toContain('respondeu mais do que o esperado')
  // Newest first: the flood and the failure are uncertain, the refusal is declined, and the
  // approval shows only the last four digits.
  expect(await shop.invoke('tef:list')).toMatchObject([
    { confirmationStatus: 'unknown' },
    { confirmationStatus: 'unknown' },
    { status: 'declined' },
    { cardLast4: '1111', cardBrand: 'VISA' },
  ])
  expect(readdirSync(temp).filter(name => name.startsWith('quorvo-tef-'))).toEqual([])
  // Moves what is still in the write-ahead log into the database file, as the next line searches
  // that file alone for the full card number.
  shop.db.pragma('wal_checkpoint(TRUNCATE)')
  expect(readFileSync(state.databasePath).includes('4111111111111111')).toBe(false)
})
