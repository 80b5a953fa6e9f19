/*
 * Plays two rounds of home deliveries, each within one session and at a time set back from now.
 * The driver is introduced first, because both rounds send him off by his first name. The older
 * round is carried through to the money; the newer one stops halfway, so that orders in different
 * states remain.
 */
import { atThatTime, duringOneSession } from './days'
import { bringMoneyOf, leaveWith, meetDrivers, orderToDoor } from './doors'

/**
 * Taken apart by position, so the names on the left must stay in the order of the entries.
 */
const [antonio, claudia, iracema, pedro] = [
  { name: 'Antônio Ferreira', street: 'Rua das Acácias', number: '12', district: 'Centro' },
  { name: 'Cláudia Ramos', street: 'Rua das Acácias', number: '88', district: 'Centro', reference: 'Portão verde' },
  { name: 'Dona Iracema Prado', street: 'Rua do Sol', number: '3', district: 'Centro', reference: 'Casa amarela' },
  { name: 'Pedro Henrique Dias', street: 'Avenida do Contorno', number: '415', district: 'Vila Nova' },
] as const

const hourMs = 60 * 60_000

/** What is heavy is brought to the door: two orders of last week, and this morning's, of which one has left. */
export async function bringToTheNeighbours(): Promise<void> {
  meetDrivers([{ name: 'Davi Rocha', vehicle: 'Bicicleta cargueira', plate: '', phone: '11990005577' }])
  await atThatTime(Date.now() - 6 * 24 * hourMs, later =>
    duringOneSession(async () => {
      const orders = [
        orderToDoor(antonio, ['2 Gelo', '1 Molho'], { changeFor: 100 }),
        orderToDoor(iracema, ['3 Gelo'], { method: 'pix_manual' }),
      ]
      later(15)
      leaveWith('Davi', orders)
      later(25)
      // One at a time, each awaited before the next and before the session's callback ends.
      for (const order of orders) await bringMoneyOf(order)
    }),
  )
  await atThatTime(Date.now() - hourMs, later =>
    duringOneSession(async () => {
      // Only this order is kept in a variable, since it alone leaves with the driver; the two
      // below are placed and stay behind.
      const first = orderToDoor(claudia, ['2 Água Rio Manso'], { fee: 4 })
      later(10)
      leaveWith('Davi', [first])
      orderToDoor(pedro, ['2 Molho', '2 Gelo'], { method: 'debit_manual', notes: 'Levar maquininha' })
      later(6)
      orderToDoor(iracema, ['1 Água Rio Manso', '1 Gelo'], { changeFor: 50 })
    }),
  )
}
