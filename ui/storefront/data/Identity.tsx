import { textOf } from '../../../common/fields'
import { RecordField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { useStoreForm } from '../form'
import { StoreLinkField } from '../StoreLinkField'
import { StoreSwitch } from './fields'

const digits =
  (most: number) =>
  (typed: string): string =>
    typed.replace(/\D/g, '').slice(0, most)

/** Who the store is, where it is found, and what search engines and chats say about it. */
export function Identity() {
  const { config, set, publicUrl } = useStoreForm()
  const link = textOf(config.slug) || publicUrl.replace(/\/+$/, '').split('/').at(-1)!
  return (
    <>
      <section>
        <StoreSwitch
          name="enabled"
          title="Loja publicada"
          hint="Desative temporariamente sem apagar produtos ou pedidos."
        />
        <StoreLinkField slug={link} locked />
      </section>
      <section className="fields">
        <TextField name="trade_name" label="Nome da loja" />
        <TextField name="whatsapp" label="WhatsApp da loja" type="tel" />
        <TextField name="email" label="E-mail" type="email" />
        <TextField name="legal_name" label="Razão social" />
        <TextField name="document" label="CNPJ/CPF do responsável" data-document />
        <TextField
          name="origin_zip"
          label="CEP de origem da loja"
          placeholder="00000000"
          inputMode="numeric"
          clean={digits(8)}
        />
        <TextField name="address" label="Endereço completo para retirada e rodapé" full />
        <TextField name="city" label="Cidade" />
        <TextField name="state" label="UF" maxLength={2} clean={typed => typed.toUpperCase().slice(0, 2)} />
      </section>
      <section className="fields">
        <TextField
          name="hero_title"
          label="Slogan / título principal"
          placeholder="Tudo o que você precisa, perto de você"
        />
        <TextField name="hero_button_label" label="Texto do botão principal" placeholder="Ver produtos" />
        <TextField name="promotion_text" label="Faixa de promoção" placeholder="Entrega grátis acima de R$ 100" />
        <TextAreaField
          name="hero_subtitle"
          label="Texto de apresentação"
          rows={3}
          placeholder="Conte em poucas palavras por que comprar nesta loja."
        />
        <TextAreaField name="description" label="Descrição da empresa" rows={4} />
        <TextAreaField name="footer_text" label="Texto do rodapé" rows={2} maxLength={255} />
      </section>
      <section className="fields">
        <TextField
          name="seo_title"
          label="Título para Google e WhatsApp"
          placeholder="Nome da loja — delivery e pedidos online"
        />
        <TextField name="seo_keywords" label="Palavras-chave" placeholder="delivery, hamburgueria, bairro" />
        <TextAreaField name="seo_description" label="Descrição para Google e WhatsApp" rows={2} />
        <TextField name="favicon_url" label="Favicon (URL)" type="url" />
        <TextField name="og_image_url" label="Imagem ao compartilhar (URL)" type="url" />
        <RecordField name="primary_color" label="Cor principal">
          <input
            className="input"
            type="color"
            value={colorOf(config.primary_color)}
            onChange={event => set('primary_color', event.target.value)}
          />
        </RecordField>
      </section>
      <StoreSwitch
        name="developed_by_enabled"
        title="Mostrar “Desenvolvido por QuorvoOnline”"
        hint="Crédito discreto no rodapé da página pública."
      />
    </>
  )
}

const colorOf = (value: unknown): string => (/^#[\da-f]{6}$/i.test(textOf(value)) ? textOf(value) : '#1267e8')
