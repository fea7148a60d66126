/** Good, middling or poor. */
export function completenessTone(score: number): string {
  if (score >= 80) return 'text-success'
  return score >= 50 ? 'text-warning' : 'text-danger'
}
