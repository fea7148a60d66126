export { default as CategoryCascader } from './CategoryCascader.vue'
export { loadJobCategories } from './load-categories'
export { default as RecruitTypeToggles } from './RecruitTypeToggles.vue'
