import { workShiftRows } from '../../common/people/work-shifts'
import type { ChannelName, PayloadOf, ResultOf } from '../../main/frame/channels'
import { type Program, startProgram } from './program'

export const ownerPin = '2580'

export type ProgramShop = Program & {
  /** What a screen would ask, without the screen. */
  ask<C extends ChannelName>(channel: C, payload?: PayloadOf<C>): Promise<ResultOf<C>>
}

/** The built program with a company that has its first steps behind it; its owner is logged in. */
export async function startShop(): Promise<ProgramShop> {
  const program = await startProgram()
  const { page, cloudUrl } = program
  const ask = <C extends ChannelName>(channel: C, payload?: PayloadOf<C>) =>
    page.evaluate(([name, sent]) => window.quorvo!.invoke(name, sent), [channel, payload] as const) as Promise<
      ResultOf<C>
    >
  const email = 'loja@exemplo.test'
  try {
    await ask('server:configure', { apiUrl: cloudUrl })
    await ask('auth:login', { email, password: 'loja1234' })
    await ask('operator:first-admin-status')
    await ask('operator:set-first-admin-pin', { pin: ownerPin, confirmPin: ownerPin })
    await ask('work-shifts:save', { shifts: workShiftRows({}) })
    await ask('operator:complete-company-profile', {
      company_name: 'Mercearia Santa Rita',
      company_document: '11222333000181',
      company_phone: '11987654321',
      company_email: email,
      company_address: 'Rua das Flores, 10',
      company_city: 'São Paulo',
      company_state: 'SP',
      company_zip: '01001000',
    })
    return Object.assign(program, { ask })
  } catch (failure) {
    await program.close()
    throw failure
  }
}
