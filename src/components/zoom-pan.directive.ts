import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { BrowserService } from '../services/browser';
import { fitted, type Point, type ZoomState, whole, zoomed } from './zoom-pan';

/** Milliseconds after the last step of a wheel. */
const wheelEnd = 200;

/**
 * Zooms a picture and moves it in its frame, with fingers, and away from phones also with a wheel and a mouse. A gesture
 * on a picture that is zoomed means the picture alone.
 */
@Directive({ selector: '[zoom-pan]', exportAs: 'zoomPan' })
export class ZoomPanDirective {
  private readonly picture = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
  private readonly phone = inject(BrowserService).phone;
  private readonly fingers = new Map<number, Point>();
  private state = whole;
  /** Where the gesture began; begun anew whenever a finger comes or goes. */
  private start = { state: whole, centre: whole as Point, spread: 0 };
  private frame = 0;
  private rest?: ReturnType<typeof setTimeout>;

  constructor() {
    const { picture } = this;
    if (this.phone) picture.setAttribute('zoomed', 'false');
    picture.style.touchAction = 'none';
    picture.draggable = false;
    picture.addEventListener('pointerdown', (event) => {
      picture.setPointerCapture(event.pointerId);
      this.place(event);
      this.begin();
    });
    picture.addEventListener('pointermove', (event) => {
      if (!this.fingers.has(event.pointerId)) return;
      this.place(event);
      this.move();
    });
    for (const end of ['pointerup', 'pointercancel'] as const) {
      picture.addEventListener(end, (event) => {
        this.fingers.delete(event.pointerId);
        this.begin();
      });
    }
    for (const stroke of ['touchstart', 'touchend'] as const) {
      picture.addEventListener(stroke, (event) => this.state.scale > 1 && event.stopPropagation(), { passive: true });
    }
    if (!this.phone) picture.addEventListener('wheel', (event) => this.wheel(event), { passive: false });
    // What was chosen for an upright device is cut when that is turned.
    let width = 0;
    const shape = new ResizeObserver(() => {
      if (width !== picture.offsetWidth) this.reset();
      width = picture.offsetWidth;
    });
    shape.observe(picture);
    inject(DestroyRef).onDestroy(() => {
      shape.disconnect();
      cancelAnimationFrame(this.frame);
      clearTimeout(this.rest);
    });
  }

  /** Shows all of the picture. */
  reset(): void {
    this.show(whole);
  }

  private place(event: PointerEvent): void {
    this.fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  }

  private begin(): void {
    this.start = { state: this.state, centre: this.centre(), spread: this.spread() };
  }

  private move(): void {
    const centre = this.centre();
    const by = { x: centre.x - this.start.centre.x, y: centre.y - this.start.centre.y };
    const pinch = this.start.spread ? this.spread() / this.start.spread : 1;
    this.show(this.changed(this.start.state, by, pinch, this.fromMiddle(this.start.centre)));
  }

  private wheel(event: WheelEvent): void {
    event.preventDefault();
    const pinch = Math.exp(-event.deltaY * (event.deltaMode ? 0.05 : 0.002));
    const next = this.changed(this.state, whole, pinch, this.fromMiddle({ x: event.clientX, y: event.clientY }));
    this.show(next.scale < 1 ? whole : next);
  }

  private changed(from: ZoomState, by: Point, pinch: number, around: Point): ZoomState {
    return zoomed(from, by, pinch, this.sizes(), { picture: this.fitted(), around });
  }

  /** With the next frame, however many events there are until then. */
  private show(state: ZoomState): void {
    if (state === this.state) return;
    this.state = state;
    const { picture } = this;
    // A layer of its own moves smoothly; afterwards the browser draws it sharp.
    picture.style.willChange = 'transform';
    clearTimeout(this.rest);
    this.rest = setTimeout(() => (picture.style.willChange = ''), wheelEnd);
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => {
      const { x, y, scale } = this.state;
      picture.style.transform = scale === 1 ? '' : `translate3d(${x}px,${y}px, 0) scale3d(${scale}, ${scale}, 1)`;
      if (this.phone) picture.setAttribute('zoomed', String(scale > 1));
    });
  }

  private sizes() {
    return { width: this.picture.offsetWidth, height: this.picture.offsetHeight };
  }

  private fitted() {
    const { naturalWidth: width, naturalHeight: height } = this.picture;
    return fitted({ width, height }, this.sizes());
  }

  private fromMiddle({ x, y }: Point): Point {
    const frame = this.picture.parentElement!.getBoundingClientRect();
    return { x: x - frame.left - frame.width / 2, y: y - frame.top - frame.height / 2 };
  }

  private centre(): Point {
    const points = [...this.fingers.values()];
    const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);
    return { x: mean(points.map((point) => point.x)), y: mean(points.map((point) => point.y)) };
  }

  /** Distance between two fingers; 0 for one. */
  private spread(): number {
    const [a, b] = this.fingers.values();
    return a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0;
  }
}
