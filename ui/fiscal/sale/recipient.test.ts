/*
 * Plays through the question of who receives a note, without a screen: each test builds the form,
 * begins it, acts on it and looks at its state or at what was confirmed. The mocked client stands
 * for the shop's records, and changing its answer midway imitates a record that was edited
 * meanwhile.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { askRecipient } from './recipient'

const invoke = vi.hoisted(() => vi.fn())
vi.mock('../../shell/client', () => ({ rendererApi: { invoke } }))

const cpf = '52998224725'
const otherCpf = '11144477735'
const ana = { id: 7, name: 'Ana', document: '529.982.247-25', phone: '1133334444', whatsapp: '11999998888' }

const confirmed = vi.fn()
/**
 * Begins the form at once, as a screen would; end closes it again, and now reads the current
 * state.
 */
function ask(current?: object, initialDocument?: string) {
  const asked = askRecipient({ current: current as never, initialDocument, onConfirm: confirmed })
  const end = asked.begin()
  return { ...asked, end, now: asked.form.getState }
}
/**
 * A timer fires after the pending promise steps, so the read that begin started has finished by
 * then.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))

beforeEach(() => {
  invoke.mockReset().mockResolvedValue(ana)
  confirmed.mockReset()
})

test('nobody by name, a typed number, or a customer of the shop', async () => {
  // Without a customer id nothing is read at the start, so the form is not loading and can be
  // confirmed directly.
  const { choose, typeDocument, confirm, use, now } = ask()
  await confirm()
  expect(confirmed).not.toHaveBeenCalled()

  choose('without')
  await confirm()
  expect(confirmed).toHaveBeenLastCalledWith(
    expect.objectContaining({ customerId: null, document: '', includeDocument: false, documentType: 'nfce' }),
  )

  choose('with')
  // One figure short: the form refuses it before any call is made.
  typeDocument('529.982.247-2')
  await confirm()
  expect(now().error).toBe('Confira o CPF/CNPJ ou escolha emitir sem documento.')
  expect(confirmed).toHaveBeenCalledTimes(1)
  typeDocument('529.982.247-25')
  await confirm()
  expect(confirmed).toHaveBeenLastCalledWith(expect.objectContaining({ customerId: null, document: cpf }))

  use(ana)
  choose('without')
  await confirm()
  // The customer stays linked by id although the note carries no document.
  expect(confirmed).toHaveBeenLastCalledWith(
    expect.objectContaining({ customerId: 7, document: '', includeDocument: false }),
  )
})

test('a record that lost its CPF leaves the choice open, whatever the sale knew', async () => {
  invoke.mockResolvedValue({ ...ana, document: null })
  const { now } = ask(ana, cpf)
  // While the record is being read, the CPF that the sale knew still stands; the answer then
  // clears it together with the choice.
  expect(now()).toMatchObject({ loading: true, choice: 'with' })
  await settled()
  expect(now()).toMatchObject({ loading: false, choice: null, document: '' })
})

test('a CPF that was changed meanwhile is seen before it stands on a note', async () => {
  const { confirm, now } = ask(ana)
  await settled()
  // The form still holds the first CPF, and the second read inside confirm brings the other one.
  invoke.mockResolvedValue({ ...ana, document: otherCpf })
  await confirm()
  expect(confirmed).not.toHaveBeenCalled()
  expect(now()).toMatchObject({ document: otherCpf, error: expect.stringContaining('foi atualizado'), loading: false })
  // The refusal took over the new CPF, so this time form and record agree.
  await confirm()
  expect(confirmed).toHaveBeenCalledWith(expect.objectContaining({ document: otherCpf }))
})

test('a late answer changes neither a newer choice nor a form that is closed', async () => {
  const { use, now } = ask(ana)
  // Choosing Bruno while Ana's record is still being read makes her answer outdated, and it is
  // dropped.
  use({ id: 8, name: 'Bruno', document: otherCpf })
  await settled()
  expect(now()).toMatchObject({ customer: { id: 8 }, document: otherCpf })

  const second = ask(ana)
  await settled()
  const confirming = second.confirm()
  // Closed after confirm has asked for the record but before the answer arrives.
  second.end()
  await confirming
  expect(confirmed).not.toHaveBeenCalled()
})

test('putting a record right sends what was changed, and no old municipality with a new city', async () => {
  invoke.mockResolvedValue({ ...ana, city: 'Campinas', city_code: '3509502' })
  const { startCorrection, correct, saveCorrection, now } = ask(ana)
  await settled()
  startCorrection()
  correct({ city: 'Santos' })
  // Fails once only, so the second save meets the usual answer; the correction must survive the
  // failure for that.
  invoke.mockRejectedValueOnce(new Error('Confira o e-mail do cliente.'))
  await saveCorrection()
  expect(now()).toMatchObject({ error: 'Confira o e-mail do cliente.', correction: { city: 'Santos' }, loading: false })
  await saveCorrection()
  // Only the changed city is sent, with the code emptied because 3509502 belonged to the old city.
  expect(invoke).toHaveBeenLastCalledWith('checkout:customer-save', { id: 7, city: 'Santos', cityCode: '' })
  expect(now().correction).toBeNull()
})
