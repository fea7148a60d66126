/** What the user can answer when the form asks for the first working day, and what it then says. */
export const startDays = [
  { label: '毕业后立即到岗', description: '2027 年 7 月', day: '2027-07-01' },
  { label: '可提前实习', description: '2027 年 3 月起，每周 4 天', day: '2027-03-01' },
]
