import { byPetRight } from '../frame/rights'
import { listAppointments } from './appointments'
import { saveAppointment } from './save-appointment'
import { saveStay } from './save-stay'
import { setAppointmentStatus, setStayStatus } from './status'
import { listStays } from './stays'

/** Baths, consultations and guests. */
export const agendaChannels = {
  ...byPetRight('petshop_view', {
    'petshop:appointments:list': listAppointments,
    'petshop:stays:list': listStays,
  }),
  ...byPetRight('petshop_agenda_edit', {
    'petshop:appointment:save': saveAppointment,
    'petshop:appointment:status': setAppointmentStatus,
    'petshop:stay:save': saveStay,
    'petshop:stay:status': setStayStatus,
  }),
}
