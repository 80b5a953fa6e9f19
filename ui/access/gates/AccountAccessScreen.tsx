import { CircleAlert, RefreshCw, ShieldCheck } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import type { AccountStatus } from '../../../main/login/account/record'
import { WhatsappSupportButton } from '../../help/support/WhatsappSupportButton'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { Tag } from '../../shell/kit/figures/Tag'
import { usePush } from '../../shell/layout/live/use-push'
import { LoginForm } from './account/LoginForm'
import { RegisterForm } from './account/RegisterForm'
import { ServerAddressForm } from './account/ServerAddressForm'
import { useSavedCompanies } from './account/saved-companies'
import { Opening } from './Opening'
import { OperatorPinGate } from './OperatorPinGate'

/** The answer of the last question; without one nobody has been asked yet. */
type Account = AccountStatus & { unreachable?: boolean; withoutServer?: boolean }

const refreshEveryMs = 60_000

async function askAccount(): Promise<Account> {
  const { configured, defaultUrl } = await rendererApi.invoke('app:setup-status')
  if (!configured && !defaultUrl) return { active: false, withoutServer: true }
  if (!configured) await rendererApi.invoke('server:configure', { apiUrl: defaultUrl })
  return rendererApi.invoke('account:state')
}

/** The root of everything that the page shows: without a company that is signed in there is nothing else to see. */
export function AccountAccessScreen() {
  const [account, setAccount] = useState<Account | null>(null)
  const [busy, setBusy] = useState(true)
  const [mode, setMode] = useState<'login' | 'register'>('login')
  /** What the last attempt left to say, below the form that made it. */
  const [told, setTold] = useState({ error: '', notice: '' })
  const saved = useSavedCompanies()

  const refresh = useCallback(async ({ silent = false } = {}) => {
    if (!silent) setBusy(true)
    try {
      const answer = await askAccount()
      setAccount(answer)
      if (answer.active) setTold({ error: '', notice: '' })
    } catch (failure) {
      const reason = errorMessage(failure, 'Não foi possível consultar o QuorvoOnline Cloud.')
      if (!silent) setTold({ error: reason, notice: '' })
      setAccount({ active: false, unreachable: true, reason })
    } finally {
      if (!silent) setBusy(false)
    }
  }, [])

  useEffect(() => {
    refresh()
    const silently = () => refresh({ silent: true })
    const whenSeen = () => {
      if (document.visibilityState === 'visible') silently()
    }
    const listening = new AbortController()
    const { signal } = listening
    window.addEventListener('focus', whenSeen, { signal })
    window.addEventListener('online', whenSeen, { signal })
    window.addEventListener('offline', silently, { signal })
    document.addEventListener('visibilitychange', whenSeen, { signal })
    const timer = setInterval(silently, refreshEveryMs)
    return () => {
      listening.abort()
      clearInterval(timer)
    }
  }, [refresh])

  // Also what the main process finds out by itself, such as a way to the cloud or an access that ended.
  usePush('account:state-updated', setAccount)

  if (!account) return <Opening title="Abrindo seu caixa..." text="Carregando dados e autorização deste computador" />
  if (account.active) return <OperatorPinGate account={account} />

  const full = saved.accounts.length >= saved.capacity
  const choose = (next: 'login' | 'register') => {
    setMode(next)
    setTold({ error: '', notice: '' })
  }
  /** One attempt at a time; what it fails with stands below its form. */
  const attempt = async (fallback: string, run: () => Promise<void>) => {
    if (busy) return
    setBusy(true)
    setTold({ error: '', notice: '' })
    try {
      await run()
    } catch (failure) {
      setTold({ error: errorMessage(failure, fallback), notice: '' })
    } finally {
      setBusy(false)
    }
  }
  const form = {
    busy,
    // The bar under the head says it already.
    ...(account.unreachable && told.error === account.reason ? { error: '', notice: '' } : told),
    attempt,
    refuse: (error: string) => setTold({ error, notice: '' }),
    onSignedIn: setAccount,
  }

  return (
    <div className="frame account-gate">
      <header className="bar">
        <p className="two">
          <strong>QuorvoOnline</strong>
          <small className="quiet">Seu comércio no Windows, com sincronização segura.</small>
        </p>
        {!account.withoutServer && (
          <>
            <Tabs
              label="Conta da empresa"
              value={mode}
              onChange={choose}
              tabs={[
                { value: 'login', label: 'Entrar' },
                {
                  value: 'register',
                  label: (
                    <span title={full ? 'Remova uma das 3 empresas salvas antes de criar outra.' : 'Criar outra conta'}>
                      Criar conta
                    </span>
                  ),
                  disabled: full,
                },
              ]}
            />
            <WhatsappSupportButton look="ghost" />
            {account.unreachable ? (
              <Tag type="warning">Sem comunicação com o Cloud</Tag>
            ) : (
              <Tag icon={ShieldCheck}>Validação da conta</Tag>
            )}
          </>
        )}
      </header>
      {account.unreachable && (
        <div className="banners">
          <div className="notice error" role="alert">
            <Icon of={CircleAlert} />
            <p>{account.reason}</p>
            <Button look="ghost" icon={RefreshCw} disabled={busy} onClick={() => refresh()}>
              Verificar conexão e liberar
            </Button>
          </div>
        </div>
      )}
      {account.withoutServer ? (
        <ServerAddressForm {...form} onKnown={refresh} />
      ) : mode === 'login' ? (
        <LoginForm {...form} saved={saved} onTestConnection={() => refresh()} />
      ) : (
        <RegisterForm
          {...form}
          onCreated={notice => {
            setMode('login')
            setTold({ error: '', notice })
          }}
          onLogin={() => setMode('login')}
        />
      )}
    </div>
  )
}
