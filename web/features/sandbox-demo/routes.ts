export const sandboxDemoPages = {
  sandboxDemo: () => import('./SandboxDemoPage.vue'),
}
