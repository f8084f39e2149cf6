import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';

/** As shares of the pad's width and height, so that a stroke fits the pad when the phone is turned. */
type Point = readonly [x: number, y: number];

/** The size of the picture that the office gets. */
const picture = { width: 100, height: 70 };

/** A sheet to sign on with a finger. */
@Component({
  selector: 'app-signature-pad',
  template: `
    <canvas
      #surface
      (pointerdown)="$event.isPrimary && begin($event)"
      (pointermove)="$event.isPrimary && draw($event)"
      (pointerup)="$event.isPrimary && end()"
      (pointercancel)="$event.isPrimary && end()"
    ></canvas>
  `,
  styles: `
    :host {
      display: block;
      position: relative;
    }

    /* Paper and ink, by night too. */
    canvas {
      position: absolute;
      width: 100%;
      height: 100%;
      background: Canvas;
      color: CanvasText;
      color-scheme: light;
      touch-action: none;
    }
  `,
})
export class SignaturePadComponent {
  private readonly surface = viewChild.required<ElementRef<HTMLCanvasElement>>('surface');
  private readonly strokes = signal<readonly Point[][]>([]);
  private isDrawing = false;

  readonly isEmpty = computed(() => this.strokes().length === 0);

  constructor() {
    const resized = new ResizeObserver(() => this.fit());
    afterNextRender(() => resized.observe(this.surface().nativeElement));
    inject(DestroyRef).onDestroy(() => resized.disconnect());
  }

  clear(): void {
    this.strokes.set([]);
    this.fit();
  }

  /** Everything on the pad, stretched to the size of the picture: a PNG in base64. */
  toPicture(): string {
    const canvas = Object.assign(document.createElement('canvas'), picture);
    this.paint(canvas, this.strokes(), 1.5);
    return canvas.toDataURL('image/png').replace('data:image/png;base64,', '');
  }

  protected begin(event: PointerEvent): void {
    this.surface().nativeElement.setPointerCapture(event.pointerId);
    this.isDrawing = true;
    this.strokes.update((strokes) => [...strokes, []]);
    this.draw(event);
  }

  protected draw({ offsetX, offsetY }: PointerEvent): void {
    const canvas = this.surface().nativeElement;
    const stroke = this.strokes().at(-1);
    if (this.isDrawing && stroke) {
      stroke.push([offsetX / canvas.clientWidth, offsetY / canvas.clientHeight]);
      this.paint(canvas, [stroke.slice(-2)]);
    }
  }

  protected end(): void {
    this.isDrawing = false;
  }

  /** Takes on the size on the screen, in the screen's own pixels. That empties the surface. */
  private fit(): void {
    const canvas = this.surface().nativeElement;
    canvas.width = canvas.clientWidth * devicePixelRatio;
    canvas.height = canvas.clientHeight * devicePixelRatio;
    this.paint(canvas, this.strokes());
  }

  private paint(
    canvas: HTMLCanvasElement,
    strokes: readonly Point[][],
    width = 2.5 * devicePixelRatio,
  ): void {
    const context = canvas.getContext('2d');
    if (!context) {
      return;
    }
    context.strokeStyle = getComputedStyle(this.surface().nativeElement).color;
    context.lineWidth = width;
    context.lineCap = context.lineJoin = 'round';
    context.beginPath();
    for (const stroke of strokes) {
      // From a point to itself, so that a dot shows.
      [stroke[0], ...stroke].forEach(([x, y], index) =>
        context[index === 0 ? 'moveTo' : 'lineTo'](x * canvas.width, y * canvas.height),
      );
    }
    context.stroke();
  }
}
