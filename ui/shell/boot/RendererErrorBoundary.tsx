import { Component, type ErrorInfo, type ReactNode } from 'react'
import { rendererApi } from '../client'
import { errorMessage } from '../error-message'
import { Button } from '../kit/buttons/Button'
import { reportFailure } from './report-failure'

const counterKey = 'quorvo-render-recovery'

function reloadsSoFar(): number {
  try {
    return Number(sessionStorage.getItem(counterKey)) || 0
  } catch {
    // Without a memory it could reload for ever.
    return 1
  }
}

function remember(reloads: number): void {
  try {
    if (reloads) sessionStorage.setItem(counterKey, String(reloads))
    else sessionStorage.removeItem(counterKey)
  } catch {
    // Nothing was kept.
  }
}

type State = { failure: { of: unknown } | null; recovering: boolean }

/** The last resort around everything: reloads the page once by itself, then leaves it to the person. */
export class RendererErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failure: null, recovering: false }
  private healthy: ReturnType<typeof setTimeout> | undefined

  static getDerivedStateFromError(failure: unknown): Partial<State> {
    return { failure: { of: failure } }
  }

  override componentDidMount() {
    window.dispatchEvent(new Event('quorvo:renderer-ready'))
    rendererApi.invoke('renderer:startup-ready').catch(() => {
      // The main process then looks after the page itself.
    })
    this.healthy = setTimeout(() => remember(0), 15_000)
  }

  override componentWillUnmount() {
    clearTimeout(this.healthy)
  }

  override componentDidCatch(failure: unknown, info: ErrorInfo) {
    console.error('QuorvoOnline renderer error:', failure, info.componentStack)
    clearTimeout(this.healthy)
    reportFailure(failure, info)
    const reloads = reloadsSoFar()
    if (reloads >= 1) return
    remember(reloads + 1)
    this.setState({ recovering: true })
    setTimeout(() => location.reload(), 900)
  }

  override render() {
    const { failure, recovering } = this.state
    if (!failure) return this.props.children
    return (
      <main className="render-error-screen empty whole-page">
        <section className="render-error-card empty" role="alert">
          <img src="./favicon.svg" alt="QuorvoOnline" width="64" />
          <small className="quiet">RECUPERAÇÃO AUTOMÁTICA</small>
          <b>{recovering ? 'Restaurando o caixa...' : 'Não foi possível carregar a interface'}</b>
          <p>
            {recovering
              ? 'A tela será recarregada. O caixa aberto e a última rota foram preservados.'
              : errorMessage(failure.of, String(failure.of))}
          </p>
          {!recovering && (
            <Button
              look="primary"
              onClick={() => {
                remember(0)
                location.reload()
              }}
            >
              Tentar novamente
            </Button>
          )}
        </section>
      </main>
    )
  }
}
