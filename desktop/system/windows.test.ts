/*
 * Tests the parts that depend on Windows without needing Windows: the in-memory machine records
 * each started program, and a function set by the test plays the answer. The helper is driven line
 * by line through its child, while secrets and printers get exit codes and output. Key files live
 * in one shared temporary folder, so each secrets test uses a file name of its own.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { MemoryMachine } from '../memory/machine'
import { Printers } from './printers'
import { Secrets } from './secrets'
import { WindowsHost } from './windows-host'

const root = mkdtempSync(join(tmpdir(), 'windows-test-'))
afterAll(() => rmSync(root, { recursive: true, force: true }))

test('the Windows helper: answers in any order, its events, its end', async () => {
  const machine = new MemoryMachine()
  const host = new WindowsHost(
    machine,
    () => root,
    () => 'com.example.shop',
  )
  // The first question starts the helper and gets id 1; the second reuses the same child and gets
  // id 2.
  const screens = host.ask('screens')
  const files = host.ask('files', { title: '"; Remove-Item C:\\', filters: [] })
  const [child] = machine.children
  expect(child?.call).toMatchObject({
    program: expect.stringMatching(/^.:\\.*powershell\.exe$/),
    env: { QUORVO_WINDOWS_ID: 'com.example.shop' },
  })
  // The title travels as JSON on the child's input, so quotes in it never become part of a command
  // line.
  expect(child?.call.args.join()).not.toContain('Remove-Item')
  expect(JSON.parse(child!.written[1]!)).toEqual({ id: 2, do: 'files', title: '"; Remove-Item C:\\', filters: [] })

  const heard: unknown[] = []
  host.on('displays', displays => heard.push(displays))
  // Noise that is not JSON is skipped, the event goes to its listeners, and id 2 is answered while
  // id 1 still waits.
  for (const line of ['WARNING: noise', '{"event":"displays","displays":[1]}', '{"id":2,"result":["C:\\\\a.csv"]}'])
    child!.says(line)
  expect([await files, heard]).toEqual([['C:\\a.csv'], [[1]]])
  // The exit rejects what is still waiting, here question 1, and forgets the child.
  child!.ends(1)
  await expect(screens).rejects.toThrow('O auxiliar do Windows foi encerrado.')
  // With no child left, the next question starts a second one.
  host.tell('flash', {})
  expect(machine.children).toHaveLength(2)
})

test('Windows seals one key; a key from another computer makes room, a silent Windows does not', () => {
  const machine = new MemoryMachine()
  let windows: 'works' | 'refuses' | 'refuses all' | 'is silent' = 'works'
  machine.answer = ({ env }) => {
    if (windows === 'is silent') return { code: 1 }
    if (windows === 'refuses all' || (windows === 'refuses' && env.QUORVO_DO === 'open')) return { code: 3 }
    // Reversing the bytes plays the sealing: done twice it gives the key back, yet the stored file
    // differs from the key.
    return { output: Buffer.from(env.QUORVO_BYTES!, 'base64').reverse().toString('base64') }
  }
  const file = join(root, 'secrets.key')
  const fresh = () => new Secrets(() => file, machine, true, 'win32')
  const first = fresh()
  const sealed = first.protect('senha')!
  first.protect('outra')
  // Only sealing the new key needed the system; the second secret uses the key in memory.
  expect(machine.calls).toHaveLength(1)
  expect(fresh().unprotect(sealed)).toBe('senha')

  const key = readFileSync(file)
  windows = 'is silent'
  // Silence proves nothing about the key, so the file must stay as it is.
  expect([fresh().unprotect(sealed), readFileSync(file).equals(key)]).toEqual([null, true])
  windows = 'refuses'
  // A refusal moves the old file aside and stores a new key. The text sealed under the old one
  // fails its authentication and gives null.
  expect([fresh().unprotect(sealed), readFileSync(file).equals(key)]).toEqual([null, false])

  // A Windows that will never open it is not one that may do so later, and is asked no more.
  windows = 'refuses all'
  const last = fresh()
  machine.calls.length = 0
  for (let time = 0; time < 3; time++) expect([last.unprotect(sealed), last.isSilent()]).toEqual([null, false])
  // One call to open the stored key and one to seal a new one, both refused. That null is
  // remembered, so the second and third rounds ask nothing.
  expect(machine.calls).toHaveLength(2)
})

test('a Windows that is silent is asked once, then beside the program, and opens the secrets when it speaks again', async () => {
  // Only Date is faked; vi.waitFor still needs real timers to poll.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] })
  const machine = new MemoryMachine()
  let speaks = true
  machine.answer = ({ env }) =>
    speaks ? { output: Buffer.from(env.QUORVO_BYTES!, 'base64').reverse().toString('base64') } : { code: 1 }
  const fresh = () => new Secrets(() => join(root, 'silent.key'), machine, true, 'win32')
  const sealed = fresh().protect('senha')!
  speaks = false
  machine.calls.length = 0
  const secrets = fresh()
  const attempts = async () => {
    for (let time = 0; time < 50; time++) expect(secrets.unprotect(sealed)).toBe(null)
    await vi.waitFor(() => expect(secrets.isSilent()).toBe(true))
    return machine.calls.length
  }
  // The first attempt makes one blocking call, and its failure starts one beside the program. The
  // other 49 find the silence already noted and return null at once.
  expect(await attempts()).toBe(2)
  expect(await attempts()).toBe(2)
  // Four minutes exceed the rest of three, so one more call goes out, this time only beside the
  // program.
  vi.setSystemTime(Date.now() + 4 * 60_000)
  expect(await attempts()).toBe(3)
  speaks = true
  // The clock now stands before the start of the silence, and that must not keep the secrets shut
  // until it catches up.
  vi.setSystemTime(Date.now() - 3_600_000)
  // Still null, because this call only starts the attempt whose answer comes later.
  expect(secrets.unprotect(sealed)).toBe(null)
  await vi.waitFor(() => expect(secrets.unprotect(sealed)).toBe('senha'))
  expect(secrets.isSilent()).toBe(false)
  vi.useRealTimers()
})

test('printing on Windows: the printer’s own paper, values beside the command, the reason of a refusal', async () => {
  const machine = new MemoryMachine()
  const paper = { width: 3, height: 8, margin: 0.1 }
  const host = { ask: async <T>() => paper as T }
  const drawn: unknown[] = []
  const draw = async (page: unknown) => {
    drawn.push(page)
    return Buffer.from('%PDF')
  }
  machine.answer = ({ env }) => ({
    code: env.QUORVO_PRINTER === 'Balcão' ? 0 : 1,
    errors: 'A impressora está sem papel.',
  })

  const printers = new Printers(machine, host)
  await printers.print({ silent: true, printer: 'Balcão', copies: 2, margins: 'printer' }, draw)
  // No page was asked for, so the printer's own paper is drawn with its margin, and the PDF's own
  // page size may win.
  expect(drawn).toEqual([{ page: paper, landscape: false, margin: 0.1, preferPageSize: true }])
  // An empty width tells the script that no particular page was asked for.
  expect(machine.calls[0]?.env).toMatchObject({ QUORVO_COPIES: '2', QUORVO_SILENT: '1', QUORVO_WIDTH: '' })
  await expect(printers.print({ silent: true, printer: 'x', margins: 'none', page: 'A4' }, draw)).rejects.toThrow(
    'A impressora está sem papel.',
  )
})

test('the printers of Windows: one question for all who ask, with whatever stands around the answer', async () => {
  const machine = new MemoryMachine()
  const printers = new Printers(machine, { ask: async <T>() => null as T })
  const one = { name: 'Balcão', description: 'EPSON TM-T20X | USB001', status: 3, isDefault: true }
  // One printer arrives as a bare record instead of a list, between a warning and a line break;
  // the text is cut from the first brace to the last.
  machine.answer = () => ({ output: `\uFEFFWARNING: noise\r\n${JSON.stringify({ printers: one })}\r\n` })
  const [first, second] = await Promise.all([printers.list(), printers.list()])
  expect([first, second]).toEqual([[{ ...one, displayName: 'Balcão' }], first])
  // The second caller joined the run that was still under way.
  expect(machine.calls).toHaveLength(1)

  // Without braces the cut leaves nothing to parse, which must end in the readable message and not
  // in a parser error.
  machine.answer = () => ({ output: 'nothing' })
  await expect(printers.list()).rejects.toThrow('O Windows não devolveu uma lista de impressoras válida.')
  // The reason comes as UTF-16 here and has to be decoded before it is shown.
  machine.answer = () => ({ code: 1, errors: Buffer.from('Acesso negado.', 'utf16le') })
  await expect(printers.list()).rejects.toThrow('Acesso negado.')
})
