import { useMemo, useRef, useState } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import type { FiscalEnvironment } from '../../../../common/fiscal/mode'
import { type FiscalPage, labels, mergeDraft, fields as pageFields } from '../../../../common/fiscal/sections'
import { isRecord } from '../../../../common/json'
import { digitsOf } from '../../../../common/text'
import { rendererApi } from '../../../shell/client'
import { confirmAction } from '../../../shell/kit/dialogs/confirm-action'
import { notify } from '../../../shell/kit/notices/notify'
import { readSettings } from '../../../shell/settings/read-settings'
import type { Run } from '../../../shell/use-run'
import { proposedCompany } from './company-profile'
import { fiscalConfigForEnvironment, normalizeFiscalConfigForm, withoutGeneralCodes } from './config-form'
import { type ChosenCertificate, noCertificate, pageToSend } from './page-to-send'
import { sendChange } from './send-change'

const environments = {
  production: { name: 'produção', suffix: 'Production' },
  homologation: { name: 'homologação', suffix: 'Homologation' },
} as const

/** The company's set-up as it is stored, and over it what is being typed: a late answer never takes that away. */
export function useConfigForm(production: boolean, run: Run) {
  const [stored, setStored] = useState<Fields | null>(null)
  const [edits, setEdits] = useState<Fields>({})
  const [certificate, setCertificate] = useState<ChosenCertificate>(noCertificate)
  const latest = useRef({ edits, certificate })
  latest.current = { edits, certificate }

  const config = useMemo(
    () => fiscalConfigForEnvironment({ ...stored, ...edits }, production ? 'production' : 'homologation'),
    [stored, edits, production],
  )
  const readOnly = !stored || config.readOnly === true || config.centralizedReadOnly === true

  /** What was sent is stored now; what was typed since then still waits. */
  function settle(sent: Fields, names: readonly string[]) {
    setEdits(now =>
      Object.fromEntries(
        Object.entries(now).filter(([name, value]) => !(names.includes(name) && value === sent[name])),
      ),
    )
  }

  /** Stores one page, or all; the answer is the set-up as it is stored now. */
  async function store(page: FiscalPage): Promise<Fields> {
    if (readOnly) throw new Error('Somente o computador Host pode alterar a configuração fiscal.')
    const { edits: typed, certificate: file } = latest.current
    const sent = pageToSend(config, typed, file, page)
    const answer = await sendChange('fiscal:config:save', sent)
    if (answer.confirmed !== true)
      throw new Error('O salvamento ainda não foi confirmado. Atualize a Central Fiscal antes de reenviar.')
    const saved = normalizeFiscalConfigForm(isRecord(answer.config) ? answer.config : answer)
    setStored(now => withoutGeneralCodes(mergeDraft(now ?? {}, saved, page)))
    settle(typed, pageFields[page])
    if (page === 'certificate' || page === 'all') setCertificate(now => (now === file ? noCertificate : now))
    return saved
  }

  const adopt = (answer: Fields, environment: FiscalEnvironment, own: Fields) => {
    const { suffix } = environments[environment]
    const given = isRecord(answer.config) ? answer.config : answer
    setStored(now => withoutGeneralCodes({ ...now, ...given, ...own }))
    settle(latest.current.edits, [`csc${suffix}`, `cscId${suffix}`])
    return given
  }

  return {
    config,
    loaded: stored !== null,
    readOnly,
    certificate,
    isChanged: (name: string) => Object.hasOwn(edits, name),
    /** How many fields of a page wait to be saved. */
    changes: (page: FiscalPage) =>
      pageFields[page].filter(name => Object.hasOwn(edits, name)).length +
      (page === 'certificate' && (certificate.contentBase64 || certificate.password) ? 1 : 0),
    set: (changes: Fields) => setEdits(now => ({ ...now, ...changes })),
    setCertificate: (changes: Partial<ChosenCertificate>) => setCertificate(now => ({ ...now, ...changes })),
    store,

    /** What came from the cloud, or from this computer's own copy: that one never covers what the cloud said. */
    async take(answer: Fields, copy: boolean) {
      const given = isRecord(answer.config) ? answer.config : answer
      setStored(now => {
        if (copy && now && !now.readOnly) return now
        return withoutGeneralCodes(copy ? { ...given, readOnly: true } : given)
      })
      if (copy || given.readOnly) return
      // Without the shop's own record everything is typed here.
      const known = proposedCompany(given, await readSettings().catch(() => ({})))
      setEdits(now => ({ ...known, ...now }))
    },

    savePage: (page: FiscalPage) =>
      run(
        'save',
        async () => {
          const saved = await store(page)
          notify(`Página ${labels[page]} salva. As outras páginas e o ambiente deste caixa foram preservados.`)
          return saved
        },
        'Não foi possível confirmar o salvamento. Atualize antes de reenviar.',
      ),

    async chooseCertificate() {
      if (readOnly)
        return notify(
          'O certificado A1 é protegido na Central Fiscal e só pode ser alterado no computador Host.',
          'warning',
        )
      const { password } = latest.current.certificate
      await run('certificate', async () => {
        const chosen = await rendererApi.invoke('fiscal:certificate:choose')
        if (chosen.canceled) return
        const { fileName, contentBase64 } = chosen
        // The former file's password goes with it; one that was typed while this file was read belongs to this one.
        setCertificate(now => ({
          ...noCertificate,
          fileName,
          contentBase64,
          password: now.password === password ? '' : now.password,
        }))
        notify(`Certificado selecionado: ${fileName}. Informe a senha do PFX/P12.`)
      })
    },

    async saveCsc(environment: FiscalEnvironment) {
      if (readOnly) return notify('Somente o computador Host pode alterar o CSC da NFC-e.', 'warning')
      const { name, suffix } = environments[environment]
      const csc = textOf(config[`csc${suffix}`])
      const cscId = digitsOf(config[`cscId${suffix}`])
      if (!cscId) return notify(`Informe o ID CSC de ${name}.`, 'error')
      if (!csc && !config[`csc${suffix}Configured`]) return notify(`Informe o código CSC de ${name}.`, 'error')
      return run(
        `csc-${environment}`,
        async () => {
          const answer = await sendChange('fiscal:csc:save', { environment, csc, cscId })
          const saved = adopt(answer, environment, {
            [`csc${suffix}`]: '',
            [`cscId${suffix}`]: cscId,
            [`csc${suffix}Configured`]: true,
          })
          notify(`CSC de ${name} salvo. O ambiente atual deste caixa não foi alterado.`)
          return saved
        },
        `Não foi possível salvar o CSC de ${name}.`,
      )
    },

    async removeCsc(environment: FiscalEnvironment) {
      const { name, suffix } = environments[environment]
      const question = `Remover o código e o ID CSC de ${name}? O certificado A1 e a credencial do outro ambiente serão mantidos.`
      if (!(await confirmAction(question))) return undefined
      return run(
        `csc-${environment}`,
        async () => {
          const answer = await sendChange('fiscal:csc:remove', { environment })
          const saved = adopt(answer, environment, {
            [`csc${suffix}`]: '',
            [`cscId${suffix}`]: '',
            [`csc${suffix}Configured`]: false,
          })
          notify(`CSC de ${name} removido. O outro ambiente foi preservado.`)
          return saved
        },
        `Não foi possível remover o CSC de ${name}.`,
      )
    },
  }
}

export type ConfigForm = ReturnType<typeof useConfigForm>
