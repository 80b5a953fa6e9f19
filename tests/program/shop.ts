import { workShiftRows } from '../../common/people/work-shifts'
import type { ChannelName, PayloadOf, ResultOf } from '../../main/program/channels'
import { companyRecord, ownerPin } from '../example-shop/record'
import { type Program, startProgram } from './program'

export { ownerPin }

export type ProgramShop = Program & {
  /** What a screen would ask, without the screen. */
  ask<C extends ChannelName>(channel: C, payload?: PayloadOf<C>): Promise<ResultOf<C>>
}

/** The built program with a company that has its first steps behind it; its owner is logged in. */
export async function startShop(options?: Parameters<typeof startProgram>[0]): Promise<ProgramShop> {
  const program = await startProgram(options)
  const { page, cloudUrl } = program
  const ask = <C extends ChannelName>(channel: C, payload?: PayloadOf<C>) =>
    page.evaluate(([name, sent]) => window.quorvo!.invoke(name, sent), [channel, payload] as [
      string,
      unknown,
    ]) as Promise<ResultOf<C>>
  try {
    await ask('server:configure', { apiUrl: cloudUrl })
    await ask('auth:login', { email: companyRecord.company_email, password: 'loja1234' })
    await ask('operator:first-admin-status')
    await ask('operator:set-first-admin-pin', { pin: ownerPin, confirmPin: ownerPin })
    await ask('work-shifts:save', { shifts: workShiftRows({}) })
    await ask('operator:complete-company-profile', companyRecord)
    // A test that begins before midnight must not end on another day of the shop: in the west there is time enough.
    if (new Date().getUTCHours() === 2) await ask('settings:save', { business_timezone: 'America/Rio_Branco' })
    return Object.assign(program, { ask })
  } catch (failure) {
    await program.close()
    throw failure
  }
}

/**
 * As somebody goes to a screen once they have entered. Which one comes first the program decides itself, a moment after it has
 * drawn one: whoever went elsewhere before that would be led back.
 */
export async function goOnTo({ page, ask }: ProgramShop, address: string): Promise<void> {
  await page.getByLabel('Avisos').first().waitFor()
  // The page has asked, too, and has its answer before this one.
  await ask('app:resume-state')
  await page.evaluate(hash => location.assign(`#${hash}`), address)
}

/** The same owner's second shop, on the same computer. It is the open one afterwards. */
export async function openSecondShop({ ask }: ProgramShop): Promise<void> {
  await ask('auth:register', {
    companyName: 'Santa Rita Centro',
    name: 'Rita Moraes',
    document: '11222333000262',
    whatsapp: companyRecord.company_phone,
    email: 'centro@exemplo.test',
    password: 'loja1234',
    confirmPassword: 'loja1234',
    businessModule: 'retail',
    acceptTerms: true,
    acceptWhatsappBilling: true,
  })
  await ask('operator:first-admin-status')
  await ask('operator:set-first-admin-pin', { pin: ownerPin, confirmPin: ownerPin })
  await ask('work-shifts:save', { shifts: workShiftRows({}) })
  await ask('operator:complete-company-profile', { ...companyRecord, company_name: 'Santa Rita Centro' })
}
