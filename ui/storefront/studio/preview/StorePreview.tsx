/*
 * Draws a sketch of the store's page from the unsaved form, so it follows each edit. The template
 * key and store kind give a family, which supplies the sample texts and the demo picture, while
 * `previewStyle` supplies the colours as CSS variables on the frame. The store's own texts, logo
 * and media replace the samples field by field where they are filled. Categories, products and
 * prices remain samples. The screen size is the one piece of state kept here.
 */
import { Monitor, Search, ShoppingBag, Smartphone, Store, Truck, User } from 'lucide-react'
import { useState } from 'react'
import { textOf } from '../../../../common/fields'
import { safeHttpUrl } from '../../../../common/web-address'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Head } from '../../../shell/kit/figures/Head'
import { useStoreForm } from '../../form'
import { shownMedia } from '../../panels/media/carousel'
import { demoPicture, previewStyle, studioTemplateFamily } from '../look'
import { Slides } from './Slides'
import { Tile } from './Tile'
import { familyTexts } from './texts'

/**
 * Sample prices by position: R$ 19,90, then R$ 34,90, R$ 49,90 and R$ 64,90, with the decimal
 * comma used in Brazil.
 */
const price = (at: number): string => `R$ ${(19.9 + 15 * at).toFixed(2).replace('.', ',')}`

/** The store as its customers would see it with what is in the form now. Only its slides can be pressed. */
export function StorePreview() {
  const { config, kind, publicStoreBaseUrl } = useStoreForm()
  // Changes the frame through `data-phone` and adds the bar at the bottom. The attribute is left
  // off for the computer view, so styles can test for its presence.
  const [phone, setPhone] = useState(false)
  // Gives the first of the fields that has text, or undefined. That makes `??` fall back for an
  // emptied field too, where the empty text itself would have counted as a value. The footer uses
  // the order: `footer_text` wins over `description`.
  const said = (...fields: string[]) => fields.map(field => textOf(config[field])).find(Boolean)

  // Also the key of `Slides` below, so choosing another template remounts them and the preview
  // starts at the first slide again.
  const template = textOf(config.template_key)
  const family = studioTemplateFamily(template, kind)
  // Fashion differs in more than colour: other headings, no category list beside the goods, a note
  // on variations and a worded button instead of a plus.
  const fashion = family === 'fashion'
  const texts = familyTexts[family]
  // One picture serves the whole page: the tiles of categories and products show its quarters, and
  // it fills the cover when the store has neither media nor a cover of its own.
  const picture = demoPicture(publicStoreBaseUrl, family)
  const name = said('trade_name') ?? 'Sua loja'
  // The address may be half typed. When `safeHttpUrl` gives nothing back, the shop icon takes the
  // logo's place instead of a broken image.
  const logo = safeHttpUrl(config.logo_url)
  // The store's media come first, then the cover picture, then the demo picture. The last two are
  // wrapped as a single slide, so `Slides` never receives an empty list.
  const media = shownMedia(config)
  // Empty parts are dropped before joining, so a store with just a city and a state reads "Recife
  // • PE" without stray dots. With none filled, the footer shows a placeholder sentence.
  const address = [config.address, config.city, config.state, config.origin_zip].map(textOf).filter(Boolean)
  return (
    <section className="store-preview">
      <Head above="SEU SITE" title="Prévia da aparência">
        <span className="tools">
          <IconButton
            icon={Monitor}
            label="Prévia no computador"
            aria-pressed={!phone}
            onClick={() => setPhone(false)}
          />
          <IconButton icon={Smartphone} label="Prévia no celular" aria-pressed={phone} onClick={() => setPhone(true)} />
        </span>
      </Head>
      <div className="store-site" data-phone={phone || undefined} style={previewStyle(config, family)}>
        <div className="store-page">
          <p className="store-strip">{said('promotion_text') ?? 'Conheça as novidades da nossa loja'}</p>
          <div className="store-top">
            {logo ? <img src={logo} alt="Logo" referrerPolicy="no-referrer" /> : <Icon of={Store} />}
            <b>{name}</b>
            <span>
              <Icon of={Search} /> O que você procura?
            </span>
            <Icon of={Truck} />
            <Icon of={User} />
            <Icon of={ShoppingBag} />
          </div>
          <p className="store-service">
            {kind.online
              ? 'Frete calculado pelo CEP'
              : kind.delivery
                ? 'Entrega local e retirada'
                : 'Pedido pelo WhatsApp'}
            <span>Informações da loja ↗</span>
          </p>
          <div className="store-cover">
            <div>
              <small>{texts.kicker}</small>
              <b>{said('hero_title') ?? texts.title}</b>
              <p>{said('hero_subtitle') ?? 'Escolha seus favoritos. O resto é com a gente.'}</p>
              <u>{said('hero_button_label') ?? 'Explorar produtos'}</u>
            </div>
            <Slides key={template} slides={media.length ? media : [{ url: said('cover_url') ?? picture }]} />
          </div>
          <p className="store-shelf">
            <b>{fashion ? 'Explore a coleção' : 'Escolha por categoria'}</b>
            <span>Ver tudo →</span>
          </p>
          <div className="store-tiles">
            {texts.categories.map((category, at) => (
              <span key={category}>
                <Tile picture={picture} at={at} />
                {category}
              </span>
            ))}
          </div>
          <p className="store-shelf">
            <b>{fashion ? 'Encontre seus favoritos' : 'Produtos para você'}</b>
            <span>Menor preço ⌄</span>
          </p>
          <div className="store-goods">
            {!fashion && (
              <ul>
                {['Todos', ...texts.categories].map(category => (
                  <li key={category}>{category}</li>
                ))}
              </ul>
            )}
            <div className="store-tiles">
              {texts.products.map((product, at) => (
                <span key={product}>
                  <Tile picture={picture} at={at} />
                  <small>{texts.categories[at]}</small>
                  {product}
                  {fashion && <small>Opções e variações</small>}
                  <b>{price(at)}</b>
                  <u>{fashion ? 'Escolher produto' : '+'}</u>
                </span>
              ))}
            </div>
          </div>
          <div className="store-foot">
            <b>{name}</b>
            <p>{said('footer_text', 'description') ?? 'Conte com a gente para escolher seu próximo favorito.'}</p>
            <p>{address.join(' • ') || 'Seu endereço e atendimento aparecerão aqui.'}</p>
            <p>Atendimento · Políticas · Redes sociais</p>
          </div>
          {phone && (
            <p className="store-phone-bar">
              <span>Explorar</span>
              <span>Pedidos</span>
              <span>Conta</span>
              <span>Sacola</span>
            </p>
          )}
        </div>
      </div>
      <p className="remark">
        Prévia ilustrativa de cores e composição. Seus produtos, fotos e categorias aparecem na loja publicada.
      </p>
    </section>
  )
}
