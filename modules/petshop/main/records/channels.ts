import type { Fields } from '../../../../common/fields'
import { byOwnerOnHost } from '../../../../main/access/guards'
import { byPetRight } from '../frame/rights'
import { saveContact } from './pets/contact'
import { listPets } from './pets/list'
import { petRecord } from './pets/read'
import { savePet } from './pets/save'
import { saveVaccination } from './pets/vaccination'
import { addWeight } from './pets/weight'
import { printPet, printTutor, savePetPdf, saveTutorPdf } from './sheets'
import { listTutors } from './tutors/list'
import { tutorRecord } from './tutors/read'
import { saveTutor } from './tutors/save'

/** Tutors and their pets. */
export const petRecordChannels = {
  ...byPetRight('petshop_view', {
    'petshop:tutors:list': listTutors,
    'petshop:tutor:get': ({ id }: Fields) => tutorRecord(id),
    'petshop:tutor:print': printTutor,
    'petshop:tutor:pdf': saveTutorPdf,
    'petshop:pets:list': listPets,
    'petshop:pet:get': ({ id }: Fields) => petRecord(id),
    'petshop:pet:print': printPet,
    'petshop:pet:pdf': savePetPdf,
  }),
  'petshop:tutor:save': byPetRight('petshop_tutors_edit', byOwnerOnHost('Os tutores do módulo Pet Shop', saveTutor)),
  ...byPetRight('petshop_pets_edit', {
    'petshop:pet:weight:add': addWeight,
    'petshop:pet-contact:save': saveContact,
  }),
  'petshop:pet:save': byPetRight('petshop_pets_edit', byOwnerOnHost('Os pets do módulo Pet Shop', savePet)),
  'petshop:vaccination:save': byPetRight('petshop_veterinary_edit', saveVaccination),
}
