/** The App Store's page of the app through which test builds for iOS are installed. */
export const testFlight = 'https://apps.apple.com/app/testflight/id899947867';

/** The packages for each operating system, with the text that tells them apart and their path on the download host. */
export const desktopApps = [
  { system: 'Windows', packages: [{ text: 'SETTINGS_DOWNLOADS_WINDOWS_7', path: 'reader-windows' }] },
  { system: 'macOS', packages: [{ text: 'SETTINGS_DOWNLOADS_MACOS_YOSEMITE', path: 'reader-macos' }] },
  {
    system: 'Linux',
    packages: [
      { text: 'SETTINGS_DOWNLOADS_LINUX_X64', path: 'reader-linux-x64' },
      { text: 'SETTINGS_DOWNLOADS_LINUX_ARM64', path: 'reader-linux-arm64' },
    ],
  },
];
