/** Format, lint and types: what needs no browser and no build. */
/** @param {string} project @returns {import('./run.mjs').Step} */
const typesOf = (project) => ({
  name: `types of ${project}`,
  program: 'tsc',
  args: ['--noEmit', '-p', project],
})

/** @type {import('./run.mjs').Step[]} */
export const checks = [
  { name: 'format', program: 'oxfmt', args: ['--check'] },
  { name: 'lint', program: 'oxlint', args: ['--deny-warnings'] },
  { name: 'types of components', program: 'vue-types', args: ['web', 'src/pages'] },
  ...[
    'src',
    'src/agent-worker',
    'src/agent-worker/page/in-page',
    'platform/server',
    'platform/shell',
    'tsconfig.in-page.json',
    'tools',
    'tsconfig.json',
  ].map(typesOf),
]
