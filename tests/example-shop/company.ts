import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { workShiftRows } from '../../common/people/work-shifts'
import { openDesktop } from '../../desktop/browser/desktop'
import { saveWorkShifts } from '../../main/access/save-work-shifts'
import { initDb } from '../../main/database/open'
import { completeCompanyProfile } from '../../main/login/account/completion'
import { loginAccount } from '../../main/login/account/login'
import { configureServer } from '../../main/login/account/server'
import { updateProfile } from '../../main/login/people/profile'
import { firstAdminStatus, setFirstAdminPin } from '../../main/login/pin/first-access'
import '../../main/program/database'
import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { state } from '../../main/frame/state'
import { joinSubsystems } from '../../main/program/subsystems'
import { version } from '../../package.json'
import { companyRecord, ownerPin } from './record'
import { tellTheCloud } from './tell-the-cloud'

/** The folder in which the program itself will look for its companies. */
export function openCompanyFolder(): void {
  const certificate = process.env.QUORVO_CLOUD_CERTIFICATE
  Object.assign(
    state,
    openDesktop({
      version,
      packaged: false,
      resources: fileURLToPath(new URL('../../assets', import.meta.url)),
      certificates: certificate ? [readFileSync(certificate, 'utf8')] : [],
    }),
  )
  state.desktop.prepare({
    name: 'QuorvoOnline',
    userData: join(state.desktop.folder('appData'), 'QuorvoOnline'),
    windowsId: '',
    imageScheme: 'quorvo-image',
  })
  if (!state.desktop.lock()) throw new Error('The program is running on this folder.')
  joinSubsystems()
  initDb()
}

/** Works on a computer that is empty before and switched off afterwards, and leaves what it did in the cloud. */
export async function fillComputer(work: () => Promise<void>): Promise<void> {
  try {
    openCompanyFolder()
    await state.desktop.ready()
    await work()
    await tellTheCloud()
    state.db.close()
    state.desktop.exit(0)
  } catch (error) {
    console.error('The example shop could not be made:', error)
    state.desktop?.exit(1)
    process.exit(1)
  }
}

const firstOfCloud = () => loginAccount({ email: 'loja@exemplo.test', password: 'loja1234' })

/** This computer joins a company: the cloud's own, or another. */
export async function signIn(enter: () => Promise<unknown> = firstOfCloud): Promise<void> {
  await configureServer({ apiUrl: defaultCloudUrl() })
  await enter()
}

/** A company on its first computer, with its first steps behind it and its owner logged in. */
export async function signOn(enter?: () => Promise<unknown>, record = companyRecord): Promise<void> {
  await signIn(enter)
  await firstAdminStatus()
  await setFirstAdminPin({ pin: ownerPin, confirmPin: ownerPin })
  saveWorkShifts({ shifts: workShiftRows({}) })
  await completeCompanyProfile(record)
  updateProfile({ currentPin: ownerPin, name: 'Rita Moraes', username: 'rita' })
}
