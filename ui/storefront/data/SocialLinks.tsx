import { TextField } from '../../shell/kit/record/fields'

export const SocialLinks = () => (
  <section className="fields">
    <TextField name="instagram" label="Instagram" />
    <TextField name="facebook" label="Facebook" />
    <TextField name="tiktok" label="TikTok" />
    <TextField name="youtube" label="YouTube" />
    <TextField name="website" label="Site próprio" full />
  </section>
)
