import { once } from 'node:events'
import { type AddressInfo, createServer, type Socket } from 'node:net'

/** A receipt printer in the network. It collects its jobs; switched off, it refuses them; stuck, it never lets go. */
export type NetworkPrinter = {
  readonly port: number
  /** What came out, oldest first. */
  readonly jobs: Buffer[]
  /** How long it takes for a job. */
  delayMs: number
  stuck: boolean
  switchOff(): Promise<void>
  switchOn(): Promise<void>
}

export async function startNetworkPrinter(port = 0): Promise<NetworkPrinter> {
  const open = new Set<Socket>()
  const server = createServer({ allowHalfOpen: true }, socket => {
    open.add(socket)
    const parts: Buffer[] = []
    socket.on('data', bytes => parts.push(bytes))
    socket.on('error', () => {})
    socket.on('close', () => open.delete(socket))
    socket.on('end', () => {
      if (printer.stuck) return
      setTimeout(() => {
        printer.jobs.push(Buffer.concat(parts))
        socket.end()
      }, printer.delayMs)
    })
  })
  const listen = async (wanted: number) => {
    server.listen(wanted, '127.0.0.1')
    await once(server, 'listening')
    return (server.address() as AddressInfo).port
  }
  const printer = {
    port: await listen(port),
    jobs: [] as Buffer[],
    delayMs: 0,
    stuck: false,
    async switchOff() {
      for (const socket of open) socket.destroy()
      if (!server.listening) return
      server.close()
      await once(server, 'close')
    },
    async switchOn() {
      await listen(printer.port)
    },
  }
  return printer
}
