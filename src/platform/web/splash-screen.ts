import { SplashScreen } from '../device';

const fade = 1000; // ms, as in the page's style

/** The page's own element, there before the app is. */
export class PageSplashScreen extends SplashScreen {
  private removal?: ReturnType<typeof setTimeout>;

  show(): void {
    clearTimeout(this.removal);
    this.element?.style.removeProperty('display');
    this.element?.classList.add('is-visible');
  }

  hide(): void {
    clearTimeout(this.removal);
    this.element?.classList.remove('is-visible');
    this.removal = setTimeout(() => this.element?.style.setProperty('display', 'none'), fade);
  }

  private get element(): HTMLElement | null {
    return document.querySelector('.splashscreen');
  }
}
