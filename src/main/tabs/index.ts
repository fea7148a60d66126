export { createPageRest } from './rest-pages'
export { partitionName, type TabOptions, type TabParts } from './tab-parts'
export { createTabs, type Tabs } from './tabs'
