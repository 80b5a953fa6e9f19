/** A speech bubble with a receiver, the sign by which people find the chat. */
export function WhatsAppIcon() {
  return (
    <svg className="icon whatsapp-brand-icon" viewBox="0 0 24 24" aria-hidden="true">
      <path d="M3.2 20.8l1.3-4.6A9 9 0 1 1 8 19.6z" />
      <path
        d="M8.9 7.6c.5-.5 1-.3 1.2.2l.6 1.4c.1.3.1.5-.1.8l-.6.7c.7 1.5 1.8 2.5 3.3 3.2l.7-.7c.2-.3.5-.3.8-.2l1.4.7c.5.2.6.7.2 1.2-.8 1.1-1.9 1.4-3.1.9-2.3-.9-4.1-2.7-5-5-.4-1.2-.2-2.4.6-3.2z"
        fill="currentColor"
        stroke="none"
      />
    </svg>
  )
}
