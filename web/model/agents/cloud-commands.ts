import { z } from 'zod'

/** By an agent, and how its field is called. */
export const FilledIn = z.object({ name: z.string(), value: z.string() })
export type FilledIn = z.infer<typeof FilledIn>

/** One field of a form as it stands in the page. */
export const FormField = z.object({
  name: z.string(),
  /** What it shows; empty for one that nobody has filled in. */
  value: z.string(),
  kind: z.enum(['text', 'choice', 'date', 'file', 'agreement']),
  isRequired: z.boolean(),
  options: z.array(z.string()),
  /** Of files: what tells them from others of the same names. */
  content: z.string().optional(),
  /** Of an entry in a list: how its page tells of it. The value says more, as far as that is known. */
  line: z.string().optional(),
  /** Of such an entry: all that it says, where its fields were seen. */
  answers: z.array(FilledIn).optional(),
  /** Of a promise: its name with what is agreed to, as the page tells that beside the box. */
  inFull: z.string().optional(),
})
export type FormField = z.infer<typeof FormField>

/** One page of a form as it was seen last, in the groups that it shows. */
export const FormPage = z.object({
  id: z.string(),
  title: z.string(),
  groups: z.array(z.object({ title: z.string(), fields: z.array(FormField) })),
})
export type FormPage = z.infer<typeof FormPage>

/**
 * What only the agent of a cloud task asks: its user watches a picture, and cannot do these by hand. A
 * desktop client refuses them.
 */
export const CloudCommand = z.discriminatedUnion('step', [
  /** The page that is shown is about to be left, or given back: the form as far as it was seen by now. */
  z.object({
    step: z.literal('form'),
    pages: z.array(FormPage),
    /** What the page in front says beside its fields. */
    texts: z.array(z.string()).default([]),
    /** Filled in, and on none of these pages to be seen. */
    unseen: z.array(FilledIn).default([]),
    /** For the agent after a restart, and read by nobody else. */
    kept: z.unknown().optional(),
  }),
  /** Presses the button there that sends what the user has approved. */
  z.object({ step: z.literal('submit'), x: z.number(), y: z.number() }),
  /** Asks the user for a code and types it into the field; the agent never sees it. */
  z.object({
    step: z.literal('code'),
    by: z.enum(['sms', 'email']),
    /** Where the site has sent it. */
    to: z.string(),
    /** The field, as both buttons by its node. */
    backendNodeId: z.number(),
    /** The one that makes the site send one; none where it has done so. */
    button: z.number().optional(),
    /** The one that lets the user in once the code is there, and does nothing else. */
    login: z.number().optional(),
  }),
  /** Fails when nothing has left the page that could have been an application. */
  z.object({ step: z.literal('sent') }),
])
export type CloudCommand = z.infer<typeof CloudCommand>

/** Answer of `submit`: whether the page has sent the application. */
export const SubmitResult = z.object({
  sent: z.enum(['yes', 'no', 'unclear']),
  /** What the site has said to it in a window of the browser's own. */
  notice: z.string().optional(),
})
export type SubmitResult = z.infer<typeof SubmitResult>
