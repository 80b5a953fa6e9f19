import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { shiftDate } from '../../../common/dates'
import { businessDate } from '../../../main/frame/clock'
import { importProductImageFile } from '../../../main/frame/images/import'
import { state } from '../../../main/frame/state'
import { saveContact } from '../../../modules/petshop/main/records/pets/contact'
import { savePet } from '../../../modules/petshop/main/records/pets/save'
import { saveVaccination } from '../../../modules/petshop/main/records/pets/vaccination'
import { addWeight } from '../../../modules/petshop/main/records/pets/weight'
import { saveTutor } from '../../../modules/petshop/main/records/tutors/save'
import { drawPictures } from '../pictures'
import { pets, tutors } from './families'

export type Guest = { id: number; name: string; customerId: number }

/** A file of its own for each: whoever deletes a pet deletes its photo. */
async function takePhotos(): Promise<string[]> {
  const pictures = await drawPictures(
    state.desktop,
    pets.map(({ drawing }) => drawing),
  )
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-pets-'))
  const paths: string[] = []
  for (const [at, picture] of pictures.entries()) {
    const file = join(folder, `${at}.png`)
    writeFileSync(file, picture.png())
    // Not everybody holds still.
    paths.push(at % 8 === 7 ? '' : (await importProductImageFile(file)).path)
  }
  rmSync(folder, { recursive: true })
  return paths
}

/** Tutors and their animals, with photos, weights and vaccination cards. */
export async function meetFamilies(): Promise<Guest[]> {
  const photos = await takePhotos().catch(() => [])
  const customers = tutors.map(tutor => saveTutor(tutor).id)
  return pets.map(({ tutor, record }, at) => {
    const customerId = customers[tutor]!
    const { pet } = savePet({ ...record, customerId, photoPath: photos[at] ?? '' })
    const today = businessDate()
    for (const months of [5, 11])
      addWeight({
        petId: pet.id,
        weight: record.weight * (1 - months / 60),
        measuredAt: shiftDate(today, -30 * months),
      })
    if (record.species === 'Cachorro') vaccinate(pet.id, at, today)
    if (at % 5 === 0)
      saveContact({
        petId: pet.id,
        name: 'Lurdes Peixoto',
        relationship: 'Avó',
        phone: '11 98700-4411',
        authorizedPickup: true,
        emergencyContact: at % 2 === 0,
      })
    return { id: pet.id, name: pet.name, customerId }
  })
}

/** Some are late, some are due in these days, most have time. */
function vaccinate(petId: number, at: number, today: string): void {
  const due = [-21, 2, 6, 11, 90, 150, 210, 300][at % 8]!
  const doctor = { veterinarianName: 'Helena Prado', veterinarianCrmv: 'SP 21043', manufacturer: 'Biovet Exemplo' }
  for (const [vaccineName, days] of [
    ['V10', due],
    ['Antirrábica', due + 40],
  ] as const)
    saveVaccination({
      ...{ petId, vaccineName, ...doctor },
      dose: 'Reforço anual',
      batch: `L${2400 + at}`,
      applicationDate: shiftDate(today, days - 365),
      nextDueDate: shiftDate(today, days),
    })
}
