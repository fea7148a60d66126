import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { educationLabels } from '@/web/model/jobs/job-vocabulary'
import { QuickProfile } from '@/web/model/profiles/quick-profile'
import QuickProfileFields from './QuickProfileFields.vue'
import type { QuickProfileForm } from './use-quick-profile-form'

test('shows a control for each fact that a quick profile takes', () => {
  const facts = Object.keys(QuickProfile.shape).map((key) => [key, `what ${key} holds`])
  const form = { ...Object.fromEntries(facts), education: educationLabels.master }
  const page = mount(QuickProfileFields, { props: { modelValue: form as QuickProfileForm } })
  const fields = page.findAll<HTMLInputElement>('input, textarea')
  const shown = [page.text(), ...fields.map(({ element }) => element.value)].join('\n')
  for (const value of Object.values(form)) expect(shown).toContain(value)
})
