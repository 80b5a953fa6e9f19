import { Component, type ErrorInfo, type ReactNode } from 'react'
import { Button } from '../kit/buttons/Button'
import { reportFailure } from './report-failure'

/** Around every screen: one that fails takes nothing else down. Menu and head stay usable. */
export class RouteErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false }

  /** Another address is another screen. */
  private readonly forget = () => this.setState({ failed: false })

  override componentDidMount() {
    window.addEventListener('hashchange', this.forget)
  }

  override componentWillUnmount() {
    window.removeEventListener('hashchange', this.forget)
  }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(failure: unknown, info: ErrorInfo) {
    reportFailure(failure, info)
  }

  override render() {
    if (!this.state.failed) return this.props.children
    return (
      <main className="work">
        <section className="empty route-state461" role="alert">
          <h2>Não foi possível abrir esta tela</h2>
          <p>Você pode tentar novamente ou voltar ao PDV. Confira o atendimento antes de repetir um pagamento.</p>
          <Button look="primary" onClick={this.forget}>
            Tentar novamente
          </Button>
          <a className="btn ghost" href="#/pdv">
            Voltar ao PDV
          </a>
        </section>
      </main>
    )
  }
}
