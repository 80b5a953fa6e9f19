import { decodePayload } from './payload'
import { finishUpdate } from './run'

// Before the payload is read nobody knows where to write a reason: the exit status has to say it.
const payload = (() => {
  try {
    return decodePayload(process.argv[2])
  } catch {
    process.exit(1)
  }
})()
await finishUpdate(payload)
process.exit(0)
