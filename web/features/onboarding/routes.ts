export const onboardingPages = {
  onboarding: () => import('./OnboardingPage.vue'),
}
