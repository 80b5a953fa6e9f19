import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportFailure } from '../shell/boot/report-failure'

type Props = {
  /** Where it happened, for the report. */
  route: string
  /** Another one is another attempt. */
  of?: unknown
  /** What stands there instead; `retry` draws the children anew. */
  instead(retry: () => void): ReactNode
  children: ReactNode
}

/** An old record that cannot be drawn takes its own place down and nothing else. */
export class DataBoundary extends Component<Props, { failed: boolean; of?: unknown }> {
  override state: { failed: boolean; of?: unknown } = { failed: false, of: this.props.of }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  static getDerivedStateFromProps({ of }: Props, state: { of?: unknown }) {
    return of === state.of ? null : { failed: false, of }
  }

  override componentDidCatch(failure: unknown, info: ErrorInfo) {
    reportFailure(failure, info, this.props.route)
  }

  override render() {
    return this.state.failed ? this.props.instead(() => this.setState({ failed: false })) : this.props.children
  }
}
