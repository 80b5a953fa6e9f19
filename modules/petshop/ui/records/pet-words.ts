import { foldSearchText } from '../../../../common/text'
import { formatShortDate, todayLocal } from '../../../../ui/shell/words/dates'
import { kilosText } from '../../common/kilos'
import type { PetRow, VaccinationRow } from '../../main/records'

/** "4 anos", "7 meses"; nothing for an unknown or a future birth. */
export function ageText(birth: string | null | undefined, today = todayLocal()): string {
  if (!birth || birth > today) return ''
  const [year, month, day] = birth.split('-').map(Number) as [number, number, number]
  const [nowYear, nowMonth, nowDay] = today.split('-').map(Number) as [number, number, number]
  const months = (nowYear - year) * 12 + nowMonth - month - (nowDay < day ? 1 : 0)
  if (!months) return 'menos de 1 mês'
  if (months < 12) return months === 1 ? '1 mês' : `${months} meses`
  const years = Math.floor(months / 12)
  return years === 1 ? '1 ano' : `${years} anos`
}

type Described = Partial<Pick<PetRow, 'species' | 'breed' | 'birth_date' | 'weight'>>

/** What one sees of an animal, in a line. */
export const describedPet = ({ species, breed, birth_date, weight }: Described): string =>
  [breed || species || 'Pet', ageText(birth_date), weight && kilosText(weight)].filter(Boolean).join(' • ')

/** "11/12", and "11/12/2026" in any other year: a day that is long past would be taken for one to come. */
export const nearDay = (day: string, today = todayLocal()): string =>
  formatShortDate(day, day.slice(0, 4) !== today.slice(0, 4))

type Dose = Pick<VaccinationRow, 'vaccine_name' | 'application_date' | 'next_due_date' | 'status'>

/** What is due, the next one first. A later dose of the same vaccine ends the waiting for the former one. */
export function awaitedDoses<Given extends Dose>(doses: readonly Given[]): Given[] {
  const given = doses.filter(({ status }) => status !== 'cancelled')
  const isRenewed = (dose: Dose) =>
    given.some(
      later =>
        later.application_date > dose.application_date &&
        foldSearchText(later.vaccine_name) === foldSearchText(dose.vaccine_name),
    )
  return given
    .filter(dose => dose.next_due_date && !isRenewed(dose))
    .sort((one, other) => (one.next_due_date < other.next_due_date ? -1 : 1))
}

/** What whoever touches the animal must know; nothing where there is no danger. */
export const clinicalAlert = ({
  allergies,
  medical_conditions,
  medications,
}: Partial<Pick<PetRow, 'allergies' | 'medical_conditions' | 'medications'>>): string =>
  [
    allergies && `Alergias: ${allergies}`,
    medical_conditions && `Condições: ${medical_conditions}`,
    medications && `Medicamentos: ${medications}`,
  ]
    .filter(Boolean)
    .join(' • ')
