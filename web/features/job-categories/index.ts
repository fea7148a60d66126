export { default as CategoryCascader } from './CategoryCascader.vue'
export { loadJobCategories } from './load-categories'
