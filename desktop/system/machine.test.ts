import { expect, test } from 'vitest'
import { RealMachine } from './machine'

test.skipIf(process.platform === 'win32')('a program is given up at its limit, whatever it has started', async () => {
  const started = Date.now()
  const run = new RealMachine().run('sh', ['-c', 'sleep 3 & sleep 3'], { limitMs: 100 })
  await expect(run).rejects.toMatchObject({ code: 'ETIMEDOUT', message: 'sh não respondeu a tempo.' })
  expect(Date.now() - started).toBeLessThan(2000)
})
