import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'

type PhotoProps = { alt: string; thumbnail?: string }

/** A chosen page, large enough to type from. Its small picture stands there until the whole one has come. */
export const PagePhoto = ({ id, ...photo }: PhotoProps & { /** Without it the small one will do. */ id?: string }) =>
  id ? <WholePhoto id={id} {...photo} /> : <Photo source={photo.thumbnail} alt={photo.alt} />

function WholePhoto({ id, alt, thumbnail }: PhotoProps & { id: string }) {
  const photo = useRequest('purchase:photos:preview', { ids: [id] })
  return (
    <>
      <Notice of={photo} />
      <Photo source={photo.data?.[0]?.image ?? thumbnail} alt={alt} />
    </>
  )
}

const Photo = ({ source, alt }: { source: string | undefined; alt: string }) =>
  source && <img className="page-photo" src={source} alt={alt} />
