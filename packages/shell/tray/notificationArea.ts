/*
 * Builds the call of PowerShell that shows an icon in the Windows notification area. Its script
 * takes one line of JSON for each view, rebuilds the context menu and writes "shown", "icon" or
 * the id of a clicked item. The icon's path travels in an environment variable, so it needs no
 * quoting inside the script.
 */
import type { IconProgram } from './scriptIcon.ts';

/**
 * A timer looks every 200 ms whether the pending read is done, because waiting for it would block
 * the window messages that clicks depend on. A null line means that the input has ended: the icon
 * is removed and the loop exits.
 */
const script = `
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
function Tell($word) { [Console]::Out.WriteLine($word); [Console]::Out.Flush() }
$icon = New-Object System.Windows.Forms.NotifyIcon
$size = [System.Windows.Forms.SystemInformation]::SmallIconSize
$icon.Icon = New-Object System.Drawing.Icon($env:TRAY_ICON, $size)
$icon.ContextMenuStrip = New-Object System.Windows.Forms.ContextMenuStrip
$icon.add_MouseClick({ if ($_.Button -eq 'Left') { Tell 'icon' } })
$views = New-Object System.IO.StreamReader([Console]::OpenStandardInput())
$script:next = $views.ReadLineAsync()
$timer = New-Object System.Windows.Forms.Timer
$timer.Interval = 200
$timer.add_Tick({
  if (-not $script:next.IsCompleted) { return }
  $line = $script:next.Result
  if ($line -eq $null) {
    $icon.Dispose()
    [System.Windows.Forms.Application]::Exit()
    return
  }
  $script:next = $views.ReadLineAsync()
  $view = ConvertFrom-Json $line
  $icon.Text = $view.tooltip
  $items = $icon.ContextMenuStrip.Items
  $items.Clear()
  foreach ($entry in $view.menu) {
    if ($entry -eq $null) { [void]$items.Add('-'); continue }
    $item = $items.Add($entry.label)
    $item.Enabled = $entry.enabled
    $item.Tag = $entry.id
    $item.add_Click({ Tell $this.Tag })
  }
  $icon.Visible = $true
  Tell 'shown'
})
$timer.Start()
[System.Windows.Forms.Application]::Run()
`;

/** Shows the icon in the notification area of Windows. */
export const notificationArea = (icon: string): IconProgram => ({
  program: `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`,
  args: ['-NoProfile', '-NonInteractive', '-Sta', '-Command', script],
  environment: { TRAY_ICON: icon },
});
