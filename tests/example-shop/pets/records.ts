/*
 * Saves the tutors and pets from the lists and returns a short entry for each pet, in the same
 * order. Tutors come first, as each pet needs the id of its owner. Weights, contacts and
 * vaccinations follow, as they need the id of the pet. Later steps pick guests by place, so the
 * order of the result matters.
 */
import { shiftDate } from '../../../common/dates'
import { businessDate } from '../../../main/frame/clock'
import { saveContact } from '../../../modules/petshop/main/records/pets/contact'
import { savePet } from '../../../modules/petshop/main/records/pets/save'
import { saveVaccination } from '../../../modules/petshop/main/records/pets/vaccination'
import { addWeight } from '../../../modules/petshop/main/records/pets/weight'
import { saveTutor } from '../../../modules/petshop/main/records/tutors/save'
import { keepPictures } from '../kept-pictures'
import { pets, tutors } from './families'

/**
 * The id is the pet's and customerId the tutor's; two guests may share a tutor.
 */
export type Guest = { id: number; name: string; customerId: number }

/** Tutors and their animals, with photos, weights and vaccination cards. */
export async function meetFamilies(): Promise<Guest[]> {
  // A file of its own for each: whoever deletes a pet deletes its photo.
  const photos = await keepPictures(pets.map(({ drawing }) => drawing)).catch((): string[] => [])
  // Ids stand in the order of the tutors, which lets a pet find its owner by place.
  const customers = tutors.map(tutor => saveTutor(tutor).id)
  return pets.map(({ tutor, record }, at) => {
    const customerId = customers[tutor]!
    // Every eighth pet has no photo. If the pictures failed, the list is empty and all paths
    // become empty strings, so the pets are still saved.
    const { pet } = savePet({ ...record, customerId, photoPath: (at % 8 < 7 && photos[at]) || '' })
    const today = businessDate()
    // Earlier weights were lower, by a sixtieth for each month of 30 days: a Labrador of 31 kg
    // weighed about 28.4 kg 150 days ago and 25.3 kg 330 days ago.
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
  // Days from today until the first vaccine is due; the second follows 40 days later. Pet 0 is 21
  // days late with one and has 19 days left for the other. Both were given 365 days before they
  // fall due, so a value of 325 or more would put the second vaccination in the future.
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
