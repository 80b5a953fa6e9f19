import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { replaceWhole, writeWhole } from './whole-file'

const folder = mkdtempSync(join(tmpdir(), 'whole-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('a file that could not be finished leaves the older one, and nothing beside it', async () => {
  const path = join(folder, 'report.txt')
  writeWhole(path, 'old')
  const fail = async (unfinished: string) => {
    await writeFile(unfinished, 'ne')
    throw new Error('disk full')
  }
  await expect(replaceWhole(path, fail)).rejects.toThrow('disk full')
  expect([readFileSync(path, 'utf8'), readdirSync(folder)]).toEqual(['old', ['report.txt']])

  // Two at a time never write into each other's file.
  await Promise.all(['one', 'two'].map(text => replaceWhole(path, unfinished => writeFile(unfinished, text))))
  expect([readFileSync(path, 'utf8'), readdirSync(folder)]).toEqual([
    expect.stringMatching(/^(one|two)$/),
    ['report.txt'],
  ])
})
