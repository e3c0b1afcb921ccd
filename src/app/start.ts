import { ErrorHandler, provideBrowserGlobalErrorListeners, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { addIcons } from 'ionicons';
import { icons } from '../components/icons';
import { PAGES, type PageTable } from '../components/navigation/pages';
import { whenQuiet } from '../components/navigation/when-quiet';
import { addReadingStyles } from '../components/reading-styles';
import { standardIcons } from '../components/standard-icons';
import { readJson } from '../platform/values';
import type { AppSettings } from '../services/settings';
import { AppErrorHandler } from './error-handler';
import { startIonic } from './ionic';
import { RootComponent } from './root.component';
import { facilities, services } from './services';

export async function start(pages: PageTable): Promise<void> {
  addReadingStyles();
  // The code of the screens that will open comes while the app is being built.
  for (const name of location.hash.split('/')) if (Object.hasOwn(pages, name)) pages[name].load().catch(() => {});
  addIcons({ ...standardIcons, ...icons });
  const { runtime, values, providers } = facilities();
  await bootstrapApplication(RootComponent, {
    providers: [
      provideZonelessChangeDetection(),
      provideBrowserGlobalErrorListeners(),
      ...startIonic({
        mode: 'ios',
        // Fixed for the run: a change of the setting takes effect after a restart.
        animated:
          readJson<Partial<AppSettings>>(values, 'settings')?.pageTransitions !== false &&
          !matchMedia('(prefers-reduced-motion: reduce)').matches,
        swipeBackEnabled: false,
        backButtonText: '',
        backButtonIcon: 'general-arrow-left',
        spinner: 'crescent',
        loadingSpinner: 'crescent',
      }),
      ...providers,
      ...services,
      { provide: ErrorHandler, useClass: AppErrorHandler },
      { provide: PAGES, useValue: pages },
    ],
  });
  await whenQuiet();
  // From the second visit on the web edition starts without a network.
  if (runtime.setting === 'web' && 'serviceWorker' in navigator)
    await navigator.serviceWorker.register('cache-worker.js');
}
