/*
 * Checks that a vaccine reminder scanned and sent on two computers of one company reaches the
 * tutor as a single message. The host gets tutor, pet, vaccination and consent, the records travel
 * to the till by sync, and both then scan, list and send in turn.
 */
import { expect, test } from 'vitest'
import { openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'

const modules = () => import('../../../../main/sync/people/host-master')

test('two computers remind of the same vaccine, and the tutor hears of it once', async () => {
  const company = await openCompany({ computers: 2, modules })
  try {
    const [host, till] = company.computers
    const at = "'2026-03-01T12:00:00.000Z', '2026-03-01T12:00:00.000Z'"
    host!.db.exec(`
      INSERT INTO customers (id, name, phone, created_at, updated_at) VALUES (21, 'Ana', '11987654321', ${at});
      INSERT INTO customer_pets (id, customer_id, name, sync_uuid, created_at, updated_at) VALUES (31, 21, 'Rex', 'rex', ${at});
      INSERT INTO petshop_vaccinations (id, pet_id, vaccine_name, next_due_date, sync_uuid, created_at, updated_at)
        VALUES (41, 31, 'V10', '2026-03-01', 'v10', ${at});
      INSERT INTO petshop_communication_consents (customer_id, granted, sync_uuid, created_at, updated_at)
        VALUES (21, 1, 'sim', ${at});
      UPDATE petshop_notification_rules SET channels_json = '["whatsapp"]', template_approved = 1`)
    // Here these records have other numbers.
    await host!.modules.syncHostMasterData()
    // The host has to sync first, as the records were written to its database alone.
    await till!.modules.syncHostMasterData()
    company.cloud.setNumber(company.account, 'open')
    for (const computer of [host!, till!]) {
      computer.login(ritaPin)
      await computer.invoke('petshop:automation:scan')
      const { rows } = await computer.invoke('petshop:notifications:list')
      // The id comes from the computer's own list, because the numbers differ between the two. The
      // second sending must answer ok as well, although it is a repeat.
      expect(await computer.invoke('petshop:notification:send', { id: rows[0]!.id })).toMatchObject({ ok: true })
    }
    // toMatchObject also compares the length of arrays, so a second message would fail here.
    expect(company.account.store?.messages).toMatchObject([{ event: 'vaccine_overdue', phone: '11987654321' }])
  } finally {
    await company.close()
  }
})
