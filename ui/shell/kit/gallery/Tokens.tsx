/**
 * Lists design tokens next to samples drawn with them. Each name is turned into a CSS variable, so
 * 'page' is drawn with var(--page). The colours are drawn twice, each time inside an element with
 * its own colour scheme attribute, and the variables resolve within that element.
 */
const colors = [
  ['Ground', 'page'],
  ['Panel', 'panel'],
  ['Text', 'text'],
  ['Quiet text', 'quiet'],
  ['Line', 'line'],
  ['Outline', 'edge'],
  ['Next step', 'action'],
  ['Chosen', 'chosen'],
  ['On chosen', 'on-chosen'],
  ['Ways of paying', 'money'],
  ['Success', 'success'],
  ['Warning', 'warning'],
  ['Danger', 'danger'],
]

/**
 * With as const the token names stay literal types, so a misspelt name in the comparison that
 * picks the font weight fails to compile. Body and caption get 400, the others 600.
 */
const sizes = [
  ['total', '150,67'],
  ['figure', '1.250,75'],
  ['title', 'Finalizar venda'],
  ['lead', '32,90'],
  ['body', 'Quantidade 3 pronta. Agora leia ou digite o produto.'],
  ['caption', 'PIX Checkout aguardando'],
] as const

export function Tokens() {
  return (
    <div className="tokens">
      {['light', 'dark'].map(scheme => (
        <div key={scheme} className="colors" data-pdv-color-scheme={scheme}>
          {colors.map(([name, token]) => (
            <p key={token}>
              <i style={{ background: `var(--${token})` }} />
              <span className="two">
                {name}
                <small className="quiet">--{token}</small>
              </span>
            </p>
          ))}
        </div>
      ))}
      <div className="type">
        {sizes.map(([token, text]) => (
          <p key={token}>
            <small className="quiet">--{token}</small>
            <b style={{ fontSize: `var(--${token})`, fontWeight: token === 'body' || token === 'caption' ? 400 : 600 }}>
              {text}
            </b>
          </p>
        ))}
      </div>
    </div>
  )
}
