export const profilePages = {
  profileCentre: () => import('./ProfileCentre.vue'),
}
