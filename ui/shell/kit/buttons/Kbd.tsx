/** A key, standing on the thing that it does. Nothing when the action has no key. */
export function Kbd({ children }: { children?: string }) {
  return children ? <kbd>{children}</kbd> : null
}
