import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { fromBitmap } from '../../desktop/picture'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  await shop.ask('products:save', { data: { name: 'Banana', price: 6, cost: 3, stock: 5, unit: 'UN' } })
  await shop.page.reload()
})
afterAll(() => shop?.close())

/** Larger than its copy may be. */
const page = (name: string) =>
  fromBitmap(Buffer.alloc(3000 * 40 * 4, name), 3000, 40, async () => new Uint8Array()).png()

test('photos of a paper invoice are put in order, typed, linked and registered once', async () => {
  onTestFailed(() => shop.tell())
  const { page: screen, ask } = shop
  const told = (text: string) => screen.getByText(text).first().waitFor()
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).last().click()
  const next = () => screen.keyboard.press('Control+Enter')
  const choose = async (...photos: [name: string, content: Uint8Array][]) => {
    const files = photos.map(([name, content]) => ({ name, mimeType: 'image/png', buffer: Buffer.from(content) }))
    await screen.locator('input[type=file]').setInputFiles(files)
    await press('Abrir')
  }
  const openReader = async () => {
    await screen.getByText('Ler fotos da nota').first().click()
    await next()
  }

  await screen.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await screen.evaluate(() => location.assign('#/fornecedores'))
  await openReader()
  await choose(['carta.png', Buffer.from('Nenhuma foto')])
  await told('A foto carta.png não pôde ser aberta.')
  await next()
  await choose(['verso.png', page('verso')], ['frente.png', page('frente')])
  await press('Mover página 2 para cima')
  // Nothing reads pictures here: each page waits to be typed.
  await screen.getByRole('button', { name: /^Ler todas as páginas/ }).click()
  await told('Não foi possível ler a imagem.')
  await told('Conferir nota completa')
  await screen.keyboard.type('EMITENTE: Sítio Novo\n12 BANANA UN 10 3,50 35,00')
  await press('Próxima página')
  await screen.keyboard.type('14 MAMAO KG 2 4,00 8,00\nTOTAL DA NOTA 43,00')
  await next()

  await told('Conferir nota por fotos • Sítio Novo')
  await told('Página 2 · impresso 8,00')
  await told('Diferença para o total reconhecido: 0,00')
  await screen.getByLabel('Lançar BANANA no estoque').click()
  await next()
  await told('Confira as fotos, produtos e valores antes de registrar.')
  // The confirmation has the focus.
  await screen.keyboard.press('Space')
  await next()
  await told('Nota manual registrada sem gerar contas a pagar')
  const [banana] = await ask('db:list', { table: 'products' })
  expect(banana).toMatchObject({ name: 'Banana', stock: 15, cost: 3.5 })

  await openReader()
  await choose(['frente.png', page('frente')], ['verso.png', page('verso')])
  // They know what was typed.
  await told('Texto disponível para conferência')
  await next()
  await told('Conferir nota por fotos • Sítio Novo')
  await screen.locator('[name=photoReviewed]').click()
  await next()
  await told('Estas fotos já foram registradas. Abra a nota existente para editar.')
})
