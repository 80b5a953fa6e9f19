import { type Fields, textOf } from '../../../common/fields'
import { applyFiscalEnvironmentCredentials } from '../../../common/fiscal/credentials'
import { getSecureSetting } from '../../frame/settings'

/** The page never sees the taxpayer's codes: where it leaves them empty, the ones that are kept here are meant. */
export function withStoredCodes(config: Fields): Fields {
  const cscProduction = textOf(config.cscProduction) || getSecureSetting('nfce_csc_production')
  const cscHomologation = textOf(config.cscHomologation) || getSecureSetting('nfce_csc_homologation')
  return applyFiscalEnvironmentCredentials({ ...config, cscProduction, cscHomologation })
}
