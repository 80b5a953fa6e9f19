/*
 * Binds the channels of the fiscal set-up to their handlers and puts the guards around them. The
 * operator's guard surrounds the whole table; channels that save, remove, choose a certificate or
 * run the tests also demand the owner and the Host. A new channel that changes something needs
 * those inner guards as well, since the outer one alone lets operators through.
 */
import { byOperator, byOwner, byOwnerOnHost, onHost } from '../../access/guards'
import { chooseCertificate } from '../certificate/choose'
import { fiscalReadiness } from '../readiness/readiness'
import { testFiscal } from '../readiness/test'
import { fiscalUfCatalog } from '../readiness/uf-catalog'
import { removeCsc, saveCsc } from './csc'
import { fiscalCloudStatus, fiscalConfig } from './read'
import { saveFiscalConfig } from './save'
import { fiscalSnapshot } from './snapshot'

/**
 * Names the subject for the Host's guard, in the same words for saving and removing.
 */
const csc = 'A credencial CSC da NFC-e'

/** The company's fiscal set-up, whether it is complete, and its tests. The Host changes it, everybody reads it. */
export const fiscalSetUpChannels = byOperator({
  'fiscal:snapshot472': fiscalSnapshot,
  'fiscal:config:get': fiscalConfig,
  'fiscal:cloud-status': fiscalCloudStatus,
  'fiscal:config:save': byOwner(
    'salvar configurações fiscais',
    onHost('A configuração fiscal e o certificado A1', saveFiscalConfig),
  ),
  'fiscal:csc:save': byOwner('salvar a credencial CSC da NFC-e', onHost(csc, saveCsc)),
  'fiscal:csc:remove': byOwner('remover a credencial CSC da NFC-e', onHost(csc, removeCsc)),
  'fiscal:certificate:choose': byOwnerOnHost('O certificado fiscal A1', chooseCertificate),
  'fiscal:readiness': fiscalReadiness,
  'fiscal:test': byOwnerOnHost('Os testes e a configuração fiscal', testFiscal),
  'fiscal:uf-catalog': fiscalUfCatalog,
})
