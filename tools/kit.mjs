/* Opens the page that shows every component of the interface in all its states. */

import { installPackages, root } from './prepare.mjs'

await installPackages()
const { createServer } = await import('vite')
const { default: react } = await import('@vitejs/plugin-react')
const server = await createServer({
  configFile: false,
  root: `${root}ui`,
  plugins: [react()],
  server: { host: '127.0.0.1' },
})
await server.listen()
console.log(`The kit: ${server.resolvedUrls.local[0]}kit.html`)
