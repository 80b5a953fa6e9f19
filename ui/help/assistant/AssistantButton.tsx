/*
 * Shows the button that opens and closes the assistant, sharing its state through useAssistant,
 * and nothing at all while the assistant is not enabled.
 */
import { Sparkles } from 'lucide-react'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { launcherId, useAssistant } from './open'

/** Opens the assistant, where the company has one. */
export function AssistantButton() {
  const { enabled, open } = useAssistant()
  if (!enabled) return null
  return (
    <IconButton
      id={launcherId}
      icon={Sparkles}
      label="Abrir assistente do PDV"
      title="Assistente do PDV"
      aria-expanded={open}
      onClick={() => useAssistant.setState({ open: !open })}
    />
  )
}
