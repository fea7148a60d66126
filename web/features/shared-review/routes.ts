export const sharedReviewPages = {
  sharedReview: () => import('./SharedReviewPage.vue'),
}
