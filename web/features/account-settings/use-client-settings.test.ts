import { expect, test, vi } from 'vitest'
import type { ClientSettings } from '@/web/model/client/desktop-bridges'
import { toastOrders } from '@/web/ui/toast'
import { useClientSettings } from './use-client-settings'

test('a client’s settings show what it made of them', async () => {
  const settings: ClientSettings = {
    tray: true,
    keepBackground: true,
    notifications: false,
    globalShortcut: false,
  }
  const { rows, set } = useClientSettings({
    entryState: async () => ({ preferences: { ...settings } }),
    configure: async (change) => {
      // The system has no such shortcuts.
      Object.assign(settings, change, { globalShortcut: false })
      return { notifications: true, notificationSupported: true }
    },
  })
  const on = () => rows.value.filter(({ isOn }) => isOn).map(({ key }) => key)
  await vi.waitFor(() => expect(on()).toEqual(['tray', 'keepBackground']))
  expect(rows.value).toHaveLength(4)
  await set('notifications', true)
  expect(on()).toEqual(['notifications', 'tray', 'keepBackground'])
  expect(toastOrders.value).toEqual([])
  await set('globalShortcut', true)
  expect(on()).toEqual(['notifications', 'tray', 'keepBackground'])
  expect(toastOrders.value).toMatchObject([
    { kind: 'error', title: expect.stringContaining('全局快捷键') },
  ])
})
