/*
 * Fills in the shop's fiscal settings in one call, with the company's data taken from the shared
 * record and the certificate from the test fixture, then awaits fiscalReadiness.
 */
import { readFileSync } from 'node:fs'
import { fiscalReadiness } from '../../main/fiscal/readiness/readiness'
import { saveFiscalConfig } from '../../main/fiscal/setup/save'
import { testCertificate } from '../certificate/certificate'
import { companyRecord } from './record'

/** All that real notes need. The shop still practises: one click in the fiscal centre ends that. */
export async function setUpNotes(): Promise<void> {
  // The certificate is read from disk while this argument is built, so a missing file rejects
  // before saveFiscalConfig is called.
  await saveFiscalConfig({
    saveScope: 'all',
    legalName: 'Mercearia Santa Rita Ltda',
    tradeName: companyRecord.company_name,
    document: companyRecord.company_document,
    stateRegistration: '110042490114',
    crt: '1',
    address: 'Rua das Flores',
    number: '10',
    neighborhood: 'Centro',
    city: companyRecord.company_city,
    cityCode: '3550308',
    state: companyRecord.company_state,
    zipCode: companyRecord.company_zip,
    certificateBase64: readFileSync(testCertificate.path, 'base64'),
    certificateFileName: testCertificate.fileName,
    certificatePassword: testCertificate.password,
    cscProduction: 'EXEMPLO-PRODUCAO',
    cscIdProduction: '000002',
    cscHomologation: 'EXEMPLO-HOMOLOGACAO',
    cscIdHomologation: '000001',
    defaultNcm: '21069090',
    defaultCfop: '5102',
    defaultCsosn: '102',
    issueMode: 'automatic',
  })
  // Runs after the save, so the new settings are in place; its answer is dropped, but a failure
  // still reaches the caller.
  await fiscalReadiness()
}
