import { spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { giveUp, root } from '../environment.mjs'
import { built, CLIENT, packed } from './places'

const architectures: Partial<Record<string, string>> = { x64: 'amd64', arm64: 'arm64' }

const menuEntry = `[Desktop Entry]
Type=Application
Name=岚舟求职
Comment=AI 求职助手
Exec=/opt/lanzhou/lanzhou
Icon=lanzhou
Categories=Office;
StartupWMClass=lanzhou
`

/** What the system says when it asks its user for the rights to install a newer client. */
const updatePolicy = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE policyconfig PUBLIC "-//freedesktop//DTD PolicyKit Policy Configuration 1.0//EN"
  "http://www.freedesktop.org/standards/PolicyKit/1/policyconfig.dtd">
<policyconfig>
  <action id="lanzhou.update">
    <description>更新岚舟求职</description>
    <message>安装岚舟求职的新版本需要你的授权</message>
    <icon_name>lanzhou</icon_name>
    <defaults>
      <allow_any>auth_admin</allow_any>
      <allow_inactive>auth_admin</allow_inactive>
      <allow_active>auth_admin</allow_active>
    </defaults>
    <annotate key="org.freedesktop.policykit.exec.path">/opt/lanzhou/bin/node</annotate>
    <annotate key="org.freedesktop.policykit.exec.argv1">/opt/lanzhou/${CLIENT}/install-package.js</annotate>
  </action>
</policyconfig>
`

/** Packs the client as it lies there, with its entry in the menu. */
export function packDebian(version: string): string {
  const arch = architectures[process.arch] ?? giveUp(`没有适用于 ${process.arch} 的安装包。`)
  const tree = built('package', 'debian')
  rmSync(tree, { recursive: true, force: true })
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(tree, path)), { recursive: true })
    writeFileSync(join(tree, path), text)
  }
  write(
    'DEBIAN/control',
    `Package: lanzhou
Version: ${version}
Architecture: ${arch}
Maintainer: 岚舟求职 <support@lanzhou.example>
Depends: chromium (>= 140) | google-chrome-stable (>= 140), libc6
Recommends: chromium-l10n, fonts-noto-cjk, pkexec | policykit-1
Section: misc
Priority: optional
Description: 岚舟求职
 An application assistant for students and recent graduates in China.
`,
  )
  write('usr/share/applications/lanzhou.desktop', menuEntry)
  write('usr/share/polkit-1/actions/lanzhou.policy', updatePolicy)
  const icons = join(tree, 'usr/share/icons/hicolor/256x256/apps')
  cpSync(join(root, 'platform/shell/chromium/icon.png'), join(icons, 'lanzhou.png'))
  mkdirSync(join(tree, 'usr/bin'))
  symlinkSync('/opt/lanzhou/lanzhou', join(tree, 'usr/bin/lanzhou'))
  cpSync(packed, join(tree, 'opt/lanzhou'), { recursive: true, verbatimSymlinks: true })
  // Whoever packs may keep new files to themselves.
  spawnSync('chmod', ['-R', 'u=rwX,go=rX', tree])
  const target = built('package', `lanzhou_${version}_${arch}.deb`)
  const words = ['--root-owner-group', '--build', tree, target]
  const { status, error } = spawnSync('dpkg-deb', words, { stdio: ['ignore', 'ignore', 'inherit'] })
  rmSync(tree, { recursive: true, force: true })
  if (error) giveUp('没有找到 dpkg-deb：请安装 dpkg 后重试。')
  if (status !== 0) giveUp('安装包没有做成。')
  return target
}
