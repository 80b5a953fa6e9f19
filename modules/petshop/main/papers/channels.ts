import { byOwnerOnHost } from '../../../../main/access/guards'
import { petContracts, petPrescriptions } from '../../../../main/database/schema/pets'
import { byPetRight } from '../frame/rights'
import { contractPaper } from './contract-paper'
import { listContracts, saveContract } from './contracts'
import { addDocument, listDocuments, openDocument } from './documents'
import { printed, savedAsPdf } from './hand-over'
import { prescriptionPaper } from './prescription-paper'
import { listPrescriptions, savePrescription } from './prescriptions'
import { listTemplates, saveTemplate } from './templates'

/** Contracts, prescriptions and what lies in a pet's folder. */
export const petPaperChannels = {
  ...byPetRight('petshop_view', {
    'petshop:contract-templates:list': listTemplates,
    'petshop:contracts:list': listContracts,
    'petshop:contract:print': printed(contractPaper),
    'petshop:contract:pdf': savedAsPdf(petContracts, contractPaper),
  }),
  'petshop:contract-template:save': byPetRight(
    'petshop_contracts_edit',
    byOwnerOnHost('Os modelos de contrato Pet Shop', saveTemplate),
  ),
  'petshop:contract:save': byPetRight('petshop_contracts_edit', saveContract),
  ...byPetRight('petshop_veterinary_view', {
    'petshop:prescriptions:list': listPrescriptions,
    'petshop:prescription:print': printed(prescriptionPaper),
    'petshop:prescription:pdf': savedAsPdf(petPrescriptions, prescriptionPaper),
  }),
  'petshop:prescription:save': byPetRight('petshop_prescriptions_issue', savePrescription),
  ...byPetRight('petshop_documents_view', {
    'petshop:documents:list': listDocuments,
    'petshop:document:open': openDocument,
  }),
  'petshop:document:choose': byPetRight('petshop_documents_edit', addDocument),
}
