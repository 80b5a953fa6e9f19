import { setTimeout as pause } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { untilDrawn } from './drawn'
import { median, note } from './figures'

/** The editor of a garment in 60 sizes and colours, opened, typed in and saved from the catalog's list. */
export async function measureEditor(page: Page): Promise<void> {
  const name = 'Camisa de sessenta'
  await page.evaluate(name => {
    const variants = Array.from({ length: 60 }, (_, at) => ({ name: `Tamanho ${at}`, price: 50, cost: 20, stock: 3 }))
    return window.quorvo!.invoke('products:save', { data: { name, sku: 'SESSENTA-9', price: 50, variants } })
  }, name)
  await page.evaluate(() => {
    location.hash = '#/produtos'
  })
  const search = page.getByPlaceholder(/nome/i).first()
  const found: number[] = []
  for (let round = 0; round < 9; round++) {
    await search.fill('NADA')
    await page.locator('.rows .nothing').waitFor()
    await search.fill('SESSENTA-')
    found.push(await untilDrawn(page, '9', `.rows [title="${name}"]`))
  }
  // The list waits for 180 ms after the last key, in case that another comes.
  note({ name: 'The last letter of a search to its products', ms: median(found), limit: { ms: 180 + 50 } })
  await search.fill(name)
  // Its name in the list opens it.
  const edit = page.getByRole('button', { name }).first()

  const opened: number[] = []
  const typed: number[] = []
  const saved: number[] = []
  for (let round = 0; round < 15; round++) {
    await edit.focus()
    opened.push(await untilDrawn(page, 'Enter', '.product-editor [name="name"]:focus'))
    await page.keyboard.press('Control+2')
    const price = page.getByLabel('Venda de Tamanho 30')
    await price.focus()
    // What is counted is the key, not the 60 rows that it follows.
    await pause(100)
    const figure = String(1 + (round % 9))
    typed.push(await untilDrawn(page, figure, `.product-editor input[value="${figure}"]:focus`))
    await page.keyboard.press('Control+1')
    await page.locator('[name="location"]').fill(`Corredor ${round}`)
    saved.push(await untilDrawn(page, 'Control+Enter', 'body:not(:has(.product-editor))'))
  }
  note({ name: 'From the list to the editor with its focus', ms: median(opened), limit: { ms: 100 } })
  note({ name: 'A key in one of 60 prices', ms: median(typed), limit: { ms: 34 } })
  note({ name: '"Salvar produto" to the list', ms: median(saved), limit: { ms: 150 } })
}
