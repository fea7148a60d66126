export { createCloseTab } from './close-tab'
export { createPageRest } from './rest-pages'
export { partitionName, type TabFollower, type TabParts } from './tab-parts'
export { createTabs, type Tabs } from './tabs'
