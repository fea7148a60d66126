import { computed, inject, provide, type ComputedRef, type InjectionKey } from 'vue'

interface FieldContext {
  controlId: string
  labelId: string
  describedBy: string | undefined
  invalid: boolean
  required: boolean
}

const fieldKey: InjectionKey<ComputedRef<FieldContext>> = Symbol('field')

export function provideField(field: ComputedRef<FieldContext>) {
  provide(fieldKey, field)
}

/** The attributes that tie a control to the label, hint and error of the UiField around it. */
export function useFieldAttributes(own: () => { invalid?: boolean } = () => ({})) {
  const field = inject(fieldKey, null)
  return computed(() => ({
    id: field?.value.controlId,
    'aria-describedby': field?.value.describedBy,
    'aria-invalid': own().invalid || field?.value.invalid ? (true as const) : undefined,
    'aria-required': field?.value.required ? (true as const) : undefined,
  }))
}

/**
 * Names a button that shows what is chosen by what it is for and by the choice, both: its text alone
 * would only tell the latter. Outside a UiField `own` is all there is.
 */
export function useChoiceName(own: () => string) {
  const field = inject(fieldKey, null)
  return computed(() =>
    field
      ? { 'aria-labelledby': `${field.value.labelId} ${field.value.controlId}` }
      : { 'aria-label': own().trim() || undefined },
  )
}

/** For groups of controls, which no single label element can name. */
export function useFieldGroupAttributes() {
  const field = inject(fieldKey, null)
  return computed(() => ({
    'aria-labelledby': field?.value.labelId,
    'aria-describedby': field?.value.describedBy,
    'aria-invalid': field?.value.invalid ? (true as const) : undefined,
    'aria-required': field?.value.required ? (true as const) : undefined,
  }))
}
