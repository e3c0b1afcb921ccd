import { SystemBrowser } from '../device';

/** Another tab, which learns nothing of this one. */
export class PageBrowser extends SystemBrowser {
  open(address: string): void {
    window.open(address, '_blank', 'noopener,noreferrer');
  }
}
