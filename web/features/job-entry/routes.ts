export const jobEntryPages = {
  jobEntry: () => import('./JobEntry.vue'),
}
