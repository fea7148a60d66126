/**
 * What most pages load, in a few files of its own. Left alone, the bundler makes one of each set of
 * modules that the same pages share: some sixty for a single page, which compress a tenth worse.
 * Each group brings along what its modules import, and leaves what an earlier one has taken.
 */
export const pageChunks = {
  groups: [
    // The entry names each file that it may fetch later; one for each guide would weigh on every page.
    {
      name: 'site-texts',
      test: /[/\\]public-site[/\\]texts[/\\]/,
      priority: 7,
      includeDependenciesRecursively: false,
    },
    {
      name: 'site',
      test: /[/\\](?:public-site[/\\](?:frame|guides|tools|landing|about|[A-Z]|guides\.ts|use-public)|landing-variant\.ts)/,
      priority: 6,
      includeDependenciesRecursively: false,
    },
    { name: 'entry', tags: ['$initial' as const], priority: 5 },
    {
      // Pages without a frame, the login above all, load nothing after this one.
      name: 'controls',
      test: /[/\\](?:ui[/\\](?:Ui(?:Alert|Button|Field|IconButton|Input|Segment)|ValidateForm)\.vue|record-rules\.ts|icons[/\\](?:arrow-left|arrow-right|briefcase-business|check|chevron-down|map-pin|send|x)\.mjs)/,
      priority: 4,
    },
    {
      name: 'kit',
      test: /[/\\](?:ui[/\\](?:Ui(?:Avatar|Badge|Confirm|Empty|Menu|MenuItem|Popover|Sheet|Skeleton|Tooltip)\.vue|ensure-room-below|items[/\\]UiItem|page[/\\]page-frame|sidebar[/\\](?:SidebarTrigger|use-sidebar))|icons[/\\](?:graduation-cap|mail|refresh-cw|search|send-horizontal)\.mjs)/,
      priority: 3,
    },
    {
      name: 'records',
      test: /[/\\](?:tasks-store|profile-store|job-hall-return)\.ts/,
      priority: 2,
    },
    {
      name: 'frame',
      test: /[/\\]app[/\\]dashboard[/\\](?:DashboardSidebar|HeaderBar|use-live-events|use-notices|use-onboarding-rules)\./,
      priority: 1,
    },
  ],
}
