export const taskListPages = {
  taskList: () => import('./TaskListPage.vue'),
}
