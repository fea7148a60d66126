/** What guests see, by the names of the route table. */
export const publicSitePages = {
  landing: () => import('./landing/Landing.vue'),
  about: () => import('./about/AboutPage.vue'),
  featureLanding: () => import('./tools/FeatureLanding.vue'),
  guideDirectory: () => import('./guides/GuideDirectoryPage.vue'),
  publicSection: () => import('./guides/PublicSectionPage.vue'),
  notFound: () => import('./NotFoundPage.vue'),
}
