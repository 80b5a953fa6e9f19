/* A card terminal's bridge program, for tests and for trying by hand. It installs itself where it is told to:
 *
 *   node tests/tef-bridge.mjs /tmp/tef/bridge.exe      (.ps1 on Windows)
 *   echo refuse > /tmp/tef/bridge.exe.mood
 *
 * The mood of the moment decides how it answers; without one it approves. What it was asked stands in bridge.exe.log.
 */

import { appendFileSync, chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, extname, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

const [bridge, ...args] = process.argv.slice(2)
if (args.length === 0) install(resolve(bridge))
else await answer()

function install(path) {
  const self = fileURLToPath(import.meta.url)
  const program =
    extname(path) === '.ps1'
      ? `& '${process.execPath}' '${self}' $PSCommandPath @args\nexit $LASTEXITCODE\n`
      : `#!/bin/sh\nexec '${process.execPath}' '${self}' "$0" "$@"\n`
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, program)
  chmodSync(path, 0o755)
}

async function answer() {
  const option = name => args[args.indexOf(name) + 1]
  const request = JSON.parse(readFileSync(option('--request'), 'utf8'))
  appendFileSync(`${bridge}.log`, `${JSON.stringify(request)}\n`)
  const mood = existsSync(`${bridge}.mood`) ? readFileSync(`${bridge}.mood`, 'utf8').trim() : 'approve'
  const number = String(Date.now()).slice(-6)
  const approved = {
    status: request.action === 'undo' ? 'reversed' : request.action === 'cancel' ? 'cancelled' : 'approved',
    transactionId: `T${number}`,
    nsu: number,
    authorizationCode: `A${number}`,
    cardBrand: 'VISA',
    cardLast4: '4111 1111 1111 1111',
    cardNumber: '4111111111111111',
    track2: '4111111111111111=3012',
    comprovanteCliente: 'LOJA DE TESTE\nVISA ************1111\nVALOR APROVADO',
    message: { pay: 'Pagamento aprovado', test: 'Pin Pad de teste pronto' }[request.action] ?? '',
  }
  const write = content =>
    writeFileSync(option('--response'), typeof content === 'string' ? content : JSON.stringify(content))

  switch (mood) {
    case 'approve':
      return write(approved)
    case 'refuse':
      return write({ situacao: 'Recusado', mensagem: 'Saldo insuficiente' })
    case 'rubbish':
      return write('<html>Bad gateway</html>')
    case 'silent':
      return
    case 'fail':
      process.stderr.write('Pin Pad desconectado ao ler 4111111111111111')
      process.exitCode = 3
      return
    case 'flood':
      process.stdout.write('4111111111111111 '.repeat(120_000))
      return
    case 'never':
      await new Promise(resolve => setTimeout(resolve, 3_600_000))
      return
    default:
      // "slow 8": approves after as many seconds.
      await new Promise(resolve => setTimeout(resolve, 1000 * Number(mood.replace('slow', ''))))
      write(approved)
  }
}
