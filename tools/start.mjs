/* Builds the program and opens it beside the local stand-in of the cloud, with an example shop in it: a grocer's, or the
   one that is named, such as --restaurant. With --new it begins with nothing, and goes on with what was begun so; with
   --till it opens another computer of the example shop that runs already. With --update a newer version is published, and
   this one looks for it. A link of the support is handed on, to the program that runs already, too. */

import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { installBrowser, installPackages, root, stop } from './prepare.mjs'

/** Each has its own data, cloud and ports, so that they can be open side by side. */
const shops = {
  example: { title: 'Mercearia Santa Rita', port: 8790, filledBy: { example: 'first', 'example-till': 'second' } },
  restaurant: { title: 'Lanchonete da Praça', port: 8890, filledBy: { 'example-restaurant': 'first' } },
  gas: { title: 'Depósito Boa Chama', port: 8990, filledBy: { 'example-gas': 'first' } },
  autoparts: { title: 'Autopeças Rota Sul', port: 9090, filledBy: { 'example-autoparts': 'first' } },
  petshop: { title: 'Pet Shop Quatro Patas', port: 9190, filledBy: { 'example-pets': 'first' } },
}
const ways = [...Object.keys(shops), 'new', 'till', 'update']
const unknown = process.argv.slice(2).find(word => word.startsWith('--') && !ways.includes(word.slice(2)))
if (unknown) stop(`There is no "${unknown}". Known are ${ways.map(way => `--${way}`).join(', ')}.`)

await installPackages()
installBrowser()

const shopName = Object.keys(shops).find(name => process.argv.includes(`--${name}`)) ?? 'example'
const shop = shops[shopName]
const anotherTill = process.argv.includes('--till')
const updates = process.argv.includes('--update')
/** As the system hands them to an installed program. */
const links = process.argv.filter(argument => /^quorvoonline:/i.test(argument))
const fromNothing = process.argv.includes('--new') && !anotherTill
// The program's data stay in the project's own folder, apart from a shop that this computer may really run.
// Whoever tries several versions side by side names a build and a data folder for each.
const folder = join(root, process.env.QUORVO_DATA ?? 'data', fromNothing ? 'new' : shopName)
const file = name => join(folder, name)
const program = name => join(root, process.env.QUORVO_BUILD ?? 'build', 'programs', `${name}.js`)

// Little memory for what is new: it is cleared out often and quickly, in pauses that nobody at the till notices.
const nodeOptions = ['--enable-source-maps', '--max-semi-space-size=4']

// The shop remembers its cloud's address, so the port stays the same from start to start.
let port = existsSync(file('port')) ? Number(readFileSync(file('port'), 'utf8')) : 0
let pagePort = 0
/** Each computer of the shop has its data, and all but the first, which is this one, a name that they only play. */
const computers = {
  first: { data: folder },
  second: { data: file('second'), name: 'CAIXA-2' },
  // In the example's own folder, so that both begin anew together.
  till: { data: file('till'), name: 'CAIXA-3' },
}
const pins = 'PINs: 2580 Rita, the owner; 1590 Juliana and 4680 Tiago, at the till; 3570 Marcos, manager.'
/** As in tests/example-shop/backups.ts. */
const olderKey = 'Exemplo-de-chave-do-computador-antigo-00001'
const account = 'loja@exemplo.test, password loja1234'

const running = port > 0 && (await cloudAnswers())
if (anotherTill) await startTill()
else if (running) {
  console.log('The program is already running; its window comes to the front.')
  run('main', computers.first, ...links).on('exit', code => process.exit(code ?? 0))
} else await start()

/** It runs what was built for the example shop: building anew would take the files away from under that one. */
async function startTill() {
  if (!running || !existsSync(file('filled')))
    stop(
      'This example shop is not open: run "npm start" for it first, and this beside it as soon as its page is there.',
    )
  mkdirSync(computers.till.data, { recursive: true })
  if (await isFree(port + 1000)) pagePort = port + 1000
  console.log(`Another till of ${shop.title}. Sign in with ${account}. ${pins}`)
  const main = run('main', computers.till)
  main.on('close', code => process.exit(code ?? 0))
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => main.kill(signal))
}

async function start() {
  const { buildPage, buildPrograms } = await import('./build.mjs')
  await Promise.all([buildPage(), buildPrograms()])

  // An example that was not finished is begun anew. A company that somebody created is theirs.
  const filled = existsSync(file(fromNothing ? 'port' : 'filled'))
  try {
    if (!filled) rmSync(folder, { recursive: true, force: true })
    mkdirSync(folder, { recursive: true })
    if (!filled) port = await freePort(shop.port)
    writeFileSync(file('port'), String(port))
  } catch (error) {
    stop(`The data folder ${folder} cannot be written: ${error.message}`)
  }
  if (!(await isFree(port)) || !(await isFree(port + 1)))
    stop(`Port ${port}, at which the example's cloud answers, is in use by another program.`)

  const files = ['--state', file('cloud.json'), '--certificate', file('cloud.pem')]
  const cloud = run('cloud', computers.first, '--port', String(port), ...files)
  for (const end = Date.now() + 15_000; !(await cloudAnswers()); await new Promise(next => setTimeout(next, 50)))
    if (cloud.exitCode !== null || Date.now() > end) stop('The local cloud did not start.')

  if (!fromNothing && !filled) {
    console.log('Filling the example shop …')
    for (const [name, computer] of Object.entries(shop.filledBy)) await fill(name, computers[computer])
    // What it leaves is in the cloud; the computer itself was only borrowed.
    rmSync(computers.second.data, { recursive: true, force: true })
    writeFileSync(file('filled'), '')
  }
  async function fill(name, computer) {
    mkdirSync(computer.data, { recursive: true })
    if ((await new Promise(resolve => run(name, computer).on('exit', resolve))) !== 0) {
      cloud.kill()
      process.exit(1)
    }
  }

  if (updates) await publishUpdate()
  if (!fromNothing) console.log(`${shop.title}. ${pins}`)
  else if (filled) console.log(`What was begun here goes on. To begin with nothing again, delete ${folder} first.`)
  else console.log(`A program without a company. The cloud also knows one: ${account}.`)
  console.log('A certificate to try the fiscal notes with: tests/certificate/a1-teste.pfx, password teste123.')
  if (!fromNothing && shopName === 'example')
    console.log(`The oldest copies in the cloud were sealed on another computer, with the key ${olderKey}.`)
  console.log(`A scale is played at http://127.0.0.1:${port}/scale: a POST to /scale/0.350 puts 350 g on it.`)
  const documents = file('QuorvoOnline/documents')
  if (existsSync(join(documents, 'boleto.pdf')))
    console.log(`A bank slip and another program's accounts to try the finance screen with: ${documents}`)

  // A browser keeps what belongs to an address with its port: open sales are still there after a new start.
  if (await isFree(port + 2)) pagePort = port + 2
  const main = run('main', computers.first, ...links)
  const end = code => {
    cloud.kill()
    process.exit(code ?? 0)
  }
  // A program that starts itself again writes to the same place as before: only when nobody does has it ended.
  main.on('close', end)
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => main.kill(signal) || end())
}

function run(name, computer = computers.first, ...args) {
  const env = {
    ...process.env,
    APPDATA: computer.data,
    XDG_CONFIG_HOME: computer.data,
    // Photos are only fetched from the very address that the shop knows, and only over HTTPS.
    QUORVO_CLOUD_URL: `https://127.0.0.1:${port + 1}`,
    QUORVO_CLOUD_CERTIFICATE: file('cloud.pem'),
    QUORVO_SCALE: `http://127.0.0.1:${port}/scale`,
    ...(name.startsWith('example') && { NODE_EXTRA_CA_CERTS: file('cloud.pem') }),
    ...(pagePort && { QUORVO_PORT: String(pagePort) }),
    ...(updates && { QUORVO_TRY_UPDATE: '1' }),
    ...(computer.name && { QUORVO_COMPUTER_NAME: computer.name }),
  }
  // Only the program itself has something to say, unless something went wrong.
  const stdio = name === 'main' ? ['inherit', 'pipe', 'inherit'] : ['ignore', 'ignore', 'inherit']
  const named = computer.name ? [`--import=${new URL('computer-name.mjs', import.meta.url)}`] : []
  const child = spawn(process.execPath, [...nodeOptions, ...named, program(name), ...args], { cwd: root, env, stdio })
  child.stdout?.pipe(process.stdout)
  return child
}

async function publishUpdate() {
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  // Higher than what the screens call this one.
  const newer = `${Number.parseInt(version, 10) + 2}.0.0`
  await fetch(`http://127.0.0.1:${port}/releases/${newer}`, { method: 'POST' })
  console.log(`Version ${newer} is published. The program tells it after 15 seconds and has it ready after 45.`)
}

function isFree(wanted) {
  return new Promise(resolve => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(wanted, '127.0.0.1', () => probe.close(() => resolve(true)))
  })
}

/** The wanted port or one of the next; the cloud takes the one behind it as well. */
async function freePort(wanted) {
  while (!(await isFree(wanted)) || !(await isFree(wanted + 1))) wanted += 3
  return wanted
}

function cloudAnswers() {
  return fetch(`http://127.0.0.1:${port}/api/health`, { signal: AbortSignal.timeout(2000) }).then(
    answer => answer.ok,
    () => false,
  )
}
