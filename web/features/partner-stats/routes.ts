export const partnerStatsPages = {
  partnerStats: () => import('./PartnerPage.vue'),
}
