import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';

import { drawTurned } from './model/picture-shape';
import { Corners, distance, Point, Size } from './model/quadrilateral';

/** How near to a corner a finger must come down to move it, in pixels of the screen. */
const reach = 60;
/** What the magnifier shows, in pixels of the screen, and how much larger. */
const glass = 112;
const magnification = 2;

interface Grip {
  readonly index: number;
  /** From the finger to the corner, in pixels of the screen: the corner stays in sight beside the finger. */
  readonly offset: Point;
}

/** Lies over a picture and lets a finger move the corners of the page on it. */
@Component({
  selector: 'app-corner-editor',
  template: `
    <div #sheet class="sheet">
      <svg preserveAspectRatio="none" [attr.viewBox]="'0 0 ' + size().width + ' ' + size().height">
        <path class="around" [attr.d]="frame() + outline()" />
        <path class="edge" vector-effect="non-scaling-stroke" [attr.d]="outline()" />
      </svg>
      @for (corner of corners(); track $index) {
        <span
          class="handle"
          [class.held]="$index === grip()?.index"
          [style.left.%]="(corner.x / size().width) * 100"
          [style.top.%]="(corner.y / size().height) * 100"
        ></span>
      }
    </div>
    <canvas #magnifier [hidden]="!grip()" [class.aside]="isHeldAtStart()"></canvas>
  `,
  styleUrl: './corner-editor.component.css',
  host: {
    '(pointerdown)': 'take($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'grip.set(null)',
    '(pointercancel)': 'grip.set(null)',
  },
})
export class CornerEditorComponent {
  readonly corners = model.required<Corners>();
  /** Of the picture, in its own pixels. */
  readonly size = input.required<Size>();
  /** What the magnifier looks at, and the quarter turns at which it lies under the corners. */
  readonly picture = input.required<HTMLCanvasElement>();
  readonly turns = input.required<number>();

  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  private readonly magnifier = viewChild.required<ElementRef<HTMLCanvasElement>>('magnifier');

  protected readonly grip = signal<Grip | null>(null);
  private readonly held = computed(() => {
    const grip = this.grip();
    return grip && this.corners()[grip.index];
  });
  /** The magnifier makes room for the corner. */
  protected readonly isHeldAtStart = computed(() => (this.held()?.x ?? 0) < this.size().width / 2);

  protected readonly frame = computed(() => `M0 0H${this.size().width}V${this.size().height}H0Z`);
  protected readonly outline = computed(
    () =>
      `M${this.corners()
        .map(({ x, y }) => `${x} ${y}`)
        .join('L')}Z`,
  );

  constructor() {
    afterRenderEffect(() => {
      const held = this.held();
      if (held) {
        this.magnify(held);
      }
    });
  }

  protected take(event: PointerEvent): void {
    const finger = this.onSheet(event);
    const { length, index, offset } = this.corners()
      .map((corner, index) => {
        const place = this.toScreen(corner);
        return {
          index,
          length: distance(place, finger),
          offset: { x: place.x - finger.x, y: place.y - finger.y },
        };
      })
      .reduce((nearest, other) => (other.length < nearest.length ? other : nearest));
    if (event.isPrimary && length < reach) {
      (event.currentTarget as Element).setPointerCapture(event.pointerId);
      this.grip.set({ index, offset });
    }
  }

  protected move(event: PointerEvent): void {
    const grip = this.grip();
    if (!grip || !event.isPrimary) {
      return;
    }
    const finger = this.onSheet(event);
    const { width, height } = this.size();
    const scale = this.scale;
    const within = (place: number, end: number): number => Math.min(Math.max(place, 0), end);
    const moved = {
      x: within((finger.x + grip.offset.x) / scale.x, width),
      y: within((finger.y + grip.offset.y) / scale.y, height),
    };
    this.corners.update(
      (corners) =>
        corners.map((corner, index) => (index === grip.index ? moved : corner)) as unknown as Corners,
    );
  }

  /** Pixels of the screen for one of the picture. */
  private get scale(): Point {
    const { width, height } = this.sheet().nativeElement.getBoundingClientRect();
    return { x: width / this.size().width, y: height / this.size().height };
  }

  private toScreen({ x, y }: Point): Point {
    const scale = this.scale;
    return { x: x * scale.x, y: y * scale.y };
  }

  private onSheet({ clientX, clientY }: PointerEvent): Point {
    const { left, top } = this.sheet().nativeElement.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  private magnify(corner: Point): void {
    const canvas = this.magnifier().nativeElement;
    const side = glass * devicePixelRatio;
    // Also empties it.
    Object.assign(canvas, { width: side, height: side });
    const context = canvas.getContext('2d') as CanvasRenderingContext2D;
    const { x, y } = this.toScreen(corner);
    context.scale(devicePixelRatio * magnification, devicePixelRatio * magnification);
    context.translate(glass / magnification / 2 - x, glass / magnification / 2 - y);
    drawTurned(context, this.picture(), this.turns(), this.sheet().nativeElement.getBoundingClientRect());
    context.fillStyle = getComputedStyle(canvas).color;
    context.fillRect(x - 1, y - 1, 2, 2);
  }
}
