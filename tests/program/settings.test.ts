import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type Program, startProgram } from './program'

let program: Program
const pin = '2580'

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const heading = (name: string) => program.page.getByRole('heading', { name }).first().waitFor()
const press = (key: string) => program.page.keyboard.press(key)
const field = (name: string) => program.page.locator(`[name="${name}"]`)
const actionColor = () =>
  program.page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--pdv-action'))

/** Whether a notice lies on what the screen is called. */
const coversTitle = () =>
  program.page.evaluate(() => {
    const words = document.createRange()
    words.selectNodeContents(document.querySelector('main h1')!)
    const [title, notice] = [words, document.querySelector('.toasts')!].map(one => one.getBoundingClientRect())
    return notice!.left < title!.right && notice!.right > title!.left && notice!.top < title!.bottom
  })

/** The example company with its first steps behind it. */
async function enterShop() {
  const { page } = program
  await heading('Sua loja começa aqui.')
  // One key leads from field to field, and in.
  await page.keyboard.type('loja@exemplo.test')
  await press('Enter')
  await page.keyboard.type('loja1234')
  await press('Enter')
  await heading('Defina seu acesso administrativo')
  await page.keyboard.type(pin)
  await field('confirmPin').fill(pin)
  await press('Enter')
  await heading('Confirme os horários dos turnos')
  await program.page.locator('[type="submit"]').press('Enter')
  await heading('Confirme o WhatsApp da empresa')
  await page.keyboard.type('11987654321')
  await press('Enter')
  await heading('Complete os dados que faltam')
  const company = {
    company_document: '11.222.333/0001-81',
    company_email: 'rita@example.com',
    company_address: 'Rua do Sol, 10',
    company_city: 'Campinas',
    company_state: 'SP',
    company_zip: '13010-000',
  }
  for (const [name, value] of Object.entries(company)) if (await field(name).count()) await field(name).fill(value)
  await press('Enter')
  await heading('Visão geral')
  // Who has just described their company is shown around.
  const guide = page.getByRole('dialog', { name: /^Guia rápido/ })
  await guide.waitFor()
  await press('Escape')
  await guide.waitFor({ state: 'detached' })
}

test('a colour and a line of the company’s record hold after a restart', async () => {
  onTestFailed(() => program.tell())
  const { page } = program
  const area = (name: string) =>
    page.getByRole('navigation', { name: 'Áreas das configurações' }).getByRole('button', { name }).click()
  await enterShop()
  await press('Alt+8')

  await area('Empresa')
  await field('company_neighborhood').fill('Cambuí')
  await press('Enter')
  await page.locator('[name="company_city"]:focus').waitFor()
  await area('Aparência')
  await page.getByRole('button', { name: 'Violeta' }).click()
  await expect.poll(actionColor).toBe('#6d28d9')
  await page.getByRole('button', { name: 'Salvar configurações' }).click()
  await page.getByText('Configurações gerais em dia').waitFor()
  await expect.poll(actionColor).toBe('#6d28d9')
  // In a full head there is no place for what it says.
  await page.setViewportSize({ width: 1100, height: 768 })
  await page.locator('.toasts').getByText('Salvo no computador').waitFor()
  await expect.poll(coversTitle).toBe(false)
  await page.setViewportSize({ width: 1366, height: 768 })

  await program.restart()
  await heading('Digite seu PIN')
  await expect.poll(actionColor).toBe('#6d28d9')
  await page.keyboard.type(pin)
  await press('Enter')
  await page.getByRole('navigation', { name: 'Acesso rápido' }).waitFor()
  await press('Alt+8')
  await page.locator('[aria-label="Buscar configuração"]:focus').waitFor()
  await page.keyboard.type('endereço')
  await press('Enter')
  await expect.poll(() => field('company_neighborhood').inputValue()).toBe('Cambuí')

  // The name that is typed behind a PIX key is no part of it: money would go elsewhere.
  await area('Pagamentos')
  await page.getByRole('tab', { name: 'PIX por chave' }).click()
  await page.getByLabel('Tipo da chave').selectOption('email')
  await page.getByLabel('Chave PIX').focus()
  for (const typed of ['pix@loja.test', 'Loja', 'Campinas']) {
    await page.keyboard.type(typed)
    await press('Enter')
  }
  await page.getByText('Chave PIX validada e salva.').waitFor()
  await expect.poll(() => page.getByLabel('Nome no QR Code').inputValue()).toBe('LOJA')
  expect(await page.getByLabel('Chave PIX').inputValue()).toBe('pix@loja.test')
})

test('a PIN that is refused is replaced by what is typed next', async () => {
  onTestFailed(() => program.tell())
  const { page } = program
  await page.evaluate(() => {
    location.hash = '#/usuarios'
  })
  await page.getByRole('button', { name: 'Novo funcionário' }).click()
  for (const [name, value] of Object.entries({ name: 'Juliana', username: 'juliana', pin }))
    await field(name).fill(value)
  await press('Control+Enter')
  await page.getByText('Este PIN já pertence').waitFor()
  await page.keyboard.type('1590')
  expect(await field('pin').inputValue()).toBe('1590')
  // Behind hidden figures it would be a PIN that nobody knows.
  await field('pin').click()
  await page.keyboard.type('1950')
  expect(await field('pin').inputValue()).toBe('1950')
  await press('Control+Enter')
  await page.getByText('Funcionário salvo').waitFor()
})

test('whoever changes their own PIN is led from the old one to the new one', async () => {
  onTestFailed(() => program.tell())
  const { page } = program
  await page.getByRole('button', { name: 'Mais', exact: true }).click()
  await page.getByText('Meu perfil').click()
  await field('currentPin').focus()
  for (const typed of [pin, '1950', '1950']) {
    await page.keyboard.type(typed)
    await press('Enter')
  }
  await press('Enter')
  // Somebody else's: the next keys are for another one.
  await page.getByText('Este PIN já pertence').waitFor()
  for (const typed of ['7413', '7413']) {
    await page.keyboard.type(typed)
    await press('Enter')
  }
  await press('Enter')
  await page.getByText('Seus dados foram atualizados').waitFor()
  await program.restart()
  await heading('Digite seu PIN')
  await page.keyboard.type('7413')
  await press('Enter')
  await page.getByRole('navigation', { name: 'Acesso rápido' }).waitFor()
})
