import { Directive, ElementRef, inject } from '@angular/core';
import { BrowserService } from '../services/browser';
import { zoomed, type ZoomState } from './zoom-pan';

interface Point {
  x: number;
  y: number;
}

/** Pinch zoom and pan for a picture, on phones. */
@Directive({ selector: '[zoom-pan]' })
export class ZoomPanDirective {
  private readonly picture = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fingers = new Map<number, Point>();
  private state: ZoomState = { x: 0, y: 0, scale: 1 };
  /** Where the gesture began; begun anew whenever a finger comes or goes. */
  private start = { state: this.state, centre: { x: 0, y: 0 }, spread: 0 };

  constructor() {
    if (!inject(BrowserService).phone) return;
    this.picture.setAttribute('zoomed', 'false');
    this.picture.style.touchAction = 'none';
    this.picture.addEventListener('pointerdown', (event) => {
      this.picture.setPointerCapture(event.pointerId);
      this.place(event);
      this.begin();
    });
    this.picture.addEventListener('pointermove', (event) => {
      if (!this.fingers.has(event.pointerId)) return;
      this.place(event);
      this.move();
    });
    for (const end of ['pointerup', 'pointercancel'] as const) {
      this.picture.addEventListener(end, (event) => {
        this.fingers.delete(event.pointerId);
        this.begin();
      });
    }
  }

  private place(event: PointerEvent): void {
    this.fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  }

  private begin(): void {
    this.start = { state: this.state, centre: this.centre(), spread: this.spread() };
  }

  private move(): void {
    const centre = this.centre();
    const move = { x: centre.x - this.start.centre.x, y: centre.y - this.start.centre.y };
    const pinch = this.start.spread ? this.spread() / this.start.spread : 1;
    const size = { width: this.picture.offsetWidth, height: this.picture.offsetHeight };
    this.state = zoomed(this.start.state, move, pinch, size);
    const { x, y, scale } = this.state;
    if (scale !== 1) this.picture.style.transform = `translate3d(${x}px,${y}px, 0) scale3d(${scale}, ${scale}, 1)`;
    this.picture.setAttribute('zoomed', String(scale > 1));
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
