import { useState } from 'react'
import type { PayloadOf, ResultOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useOnce } from '../../shell/layout/use-once'
import { useRun } from '../../shell/use-run'

type Configuration = Omit<ResultOf<'scale:catalog-status'>, 'company' | 'liveWeightSupported'>
export type Preview = ResultOf<'scale:catalog-preview'>

export type Load = ReturnType<typeof useLoad>

const termsOf = ({ department, validityDays }: Configuration) => ({ department: String(department), validityDays })

/** The file for a label scale in the network: it can be written only as it was reviewed last. */
export function useLoad() {
  const [configuration, setConfiguration] = useState<Configuration>()
  /** Why it is not theirs to set up. */
  const [refusal, setRefusal] = useState('')
  const [terms, setTerms] = useState({ department: '1', validityDays: '' })
  const [preview, setPreview] = useState<Preview>()
  const [confirmed, setConfirmed] = useState(false)
  const { busy, run } = useRun()

  const take = (next: Configuration) => {
    setConfiguration(next)
    setTerms(termsOf(next))
  }
  const review = (next?: Preview) => {
    setPreview(next)
    setConfirmed(false)
  }
  useOnce(() => {
    rendererApi.invoke('scale:catalog-status').then(
      next => {
        take(next)
        // Whoever comes because the file stays old sees at once what to put right.
        if (next.lastError) rendererApi.invoke('scale:catalog-preview').then(review, () => {})
      },
      error => setRefusal(errorMessage(error)),
    )
  })

  // The file is written beside this screen, too, and what goes wrong there is told.
  usePush('notification:center', () => {
    if (configuration) rendererApi.invoke('scale:catalog-status').then(setConfiguration, () => {})
  })

  const configure = (more: Omit<PayloadOf<'scale:catalog-configure'>, keyof typeof terms>) =>
    rendererApi.invoke('scale:catalog-configure', { ...terms, ...more })
  const reviewHash = preview?.reviewHash
  const stored = configuration ? termsOf(configuration) : terms
  const changes = (['department', 'validityDays'] as const).filter(term => terms[term] !== stored[term]).length

  return {
    configuration,
    refusal,
    terms,
    preview,
    confirmed,
    busy,
    ready: confirmed && !!preview && preview.count > 0 && !preview.issues.length,
    /** Of the terms, which are stored with the screen that the load is a part of. */
    changes,
    async save() {
      if (changes) take(await configure({ automatic: configuration?.automatic, ...(confirmed && { reviewHash }) }))
    },
    confirm: setConfirmed,
    change(changes: Partial<typeof terms>) {
      setTerms({ ...terms, ...changes })
      review()
    },
    look: () => run('preview', async () => review(await rendererApi.invoke('scale:catalog-preview', terms))),
    choose: () =>
      run('folder', async () => {
        const answer = await configure({ automatic: false, chooseFolder: true })
        if ('cancelled' in answer) return
        take(answer)
        review()
      }),
    write: () =>
      run('export', async () => {
        try {
          await configure({ automatic: false })
          take(await rendererApi.invoke('scale:catalog-export', { reviewHash }))
          notify('Arquivo preparado. Importe no Urano Connect e confirme a carga na balança.')
        } catch (error) {
          // Why it failed stands there from now on, and what was reviewed may be so no more.
          await rendererApi.invoke('scale:catalog-status').then(take, () => {})
          await rendererApi.invoke('scale:catalog-preview', terms).then(review, () => review())
          throw error
        }
      }),
    switchAutomatic: () =>
      run('automatic', async () => {
        const answer = await configure({ automatic: !configuration?.automatic, reviewHash })
        take(answer)
        notify(
          answer.automatic
            ? 'Arquivo atualizado a cada minuto enquanto esta empresa estiver aberta. Ative a importação contínua no Urano Connect.'
            : 'Atualização automática do arquivo desativada.',
        )
      }),
    open: () => run('open', () => rendererApi.invoke('scale:catalog-open')),
    getProgram: () => run('download', () => rendererApi.invoke('scale:urano-download')),
    test: (host: string) => run('network', () => rendererApi.invoke('scale:network-test', { host, port: 33581 })),
  }
}
