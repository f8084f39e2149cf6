import { inject, Injectable } from '@angular/core';
import { NativeAudio } from '@capacitor-community/native-audio';
import { defer, filter, firstValueFrom, merge, retry, Subject, timeout, timer } from 'rxjs';

import { Platform } from './platform';
import { pluginEvents } from './plugin-events';

/** Whoever waits for the end of a sound waits no longer than this; in milliseconds. */
const longestSound = 10_000;
/** After this time the next sound need not wait for the phone's answer about the last one; in milliseconds. */
const longestStep = 2_000;
/** In milliseconds. */
const pauseBetweenReads = 10_000;

/** Plays sound files of the app. Each has a key of its own, by which it is stopped, whatever else plays. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (inject(Platform).isDevice ? new PhoneSounds() : new BrowserSounds()),
})
export abstract class Sounds {
  abstract preload(key: string, path: string): Promise<void>;

  /** Ends with the sound. */
  abstract play(key: string): Promise<void>;

  /** Again and again until it is stopped. */
  abstract loop(key: string): Promise<void>;

  abstract stop(key: string): Promise<void>;
}

class PhoneSounds extends Sounds {
  private readonly isAndroid = inject(Platform).isAndroid;
  private readonly paths = new Map<string, string>();
  private readonly ended = new Subject<string>();
  private last: Promise<unknown> = Promise.resolve();

  constructor() {
    super();
    pluginEvents<{ assetId: string }>((report) => NativeAudio.addListener('complete', report)).subscribe(
      ({ assetId }) => this.ended.next(assetId),
    );
  }

  override async preload(key: string, path: string): Promise<void> {
    this.paths.set(key, path);
    await this.inTurn(() => this.load(key));
  }

  override async play(key: string): Promise<void> {
    const isOver = firstValueFrom(
      merge(this.ended.pipe(filter((ended) => ended === key)), timer(longestSound)),
    );
    await this.inTurn(() => NativeAudio.play({ assetId: key }));
    await isOver;
  }

  override async loop(key: string): Promise<void> {
    await this.inTurn(async () => {
      if (this.isAndroid) {
        await NativeAudio.play({ assetId: key });
        // There it only lets a sound go on that already plays, and never answers.
        void NativeAudio.loop({ assetId: key });
      } else {
        await NativeAudio.loop({ assetId: key });
      }
    });
  }

  override async stop(key: string): Promise<void> {
    this.ended.next(key);
    // Android would miss a sound that is about to begin, and one that it has paused until the driver is back.
    await this.inTurn(() => (this.isAndroid ? this.load(key) : NativeAudio.stop({ assetId: key })));
  }

  private async load(key: string): Promise<void> {
    // The native layer outlives the page, and refuses what it still holds of an earlier one.
    await NativeAudio.unload({ assetId: key }).catch(() => undefined);
    const assetPath = `public/${this.paths.get(key)}`;
    await NativeAudio.preload({ assetId: key, assetPath, volume: 1, audioChannelNum: 1 });
  }

  /** One step after the other: the phone would take them side by side, and lose one or mix them up. */
  private async inTurn(step: () => Promise<unknown>): Promise<void> {
    const done = this.last.then(() => firstValueFrom(defer(step).pipe(timeout(longestStep))));
    this.last = done.catch(() => undefined);
    await done;
  }
}

/** Over the web's audio graph, which leaves the driver's music and navigation voice alone. */
class BrowserSounds extends Sounds {
  private readonly files = new Map<string, Promise<AudioBuffer>>();
  private readonly sounds = new Map<string, AudioBuffer>();
  private readonly playing = new Map<string, AudioBufferSourceNode>();
  private context?: AudioContext;

  override async preload(key: string, path: string): Promise<void> {
    const context = (this.context ??= this.open());
    // Several keys share a file.
    const file = this.files.get(path) ?? readFile(context, path);
    this.files.set(path, file);
    this.sounds.set(key, await file);
  }

  override async play(key: string): Promise<void> {
    // What a silent page would have played is old news by the time of the first tap.
    if (this.context?.state === 'running') {
      const source = this.start(this.context, key, false);
      await new Promise((resolve) => source.addEventListener('ended', resolve));
    }
  }

  override async loop(key: string): Promise<void> {
    if (this.context) {
      this.start(this.context, key, true);
    }
  }

  override async stop(key: string): Promise<void> {
    this.playing.get(key)?.stop();
    this.playing.delete(key);
  }

  private open(): AudioContext {
    const context = new AudioContext();
    // Browsers keep a page silent until its first tap.
    document.addEventListener('click', () => void context.resume(), { once: true, capture: true });
    return context;
  }

  private start(context: AudioContext, key: string, loop: boolean): AudioBufferSourceNode {
    const buffer = this.sounds.get(key);
    if (!buffer) {
      throw new Error(`The sound "${key}" is not loaded`);
    }
    void this.stop(key);
    const source = new AudioBufferSourceNode(context, { buffer, loop });
    source.connect(context.destination);
    source.start();
    this.playing.set(key, source);
    return source;
  }
}

/** Tries until the network is there: a driver who hears no offer loses it. */
function readFile(context: AudioContext, path: string): Promise<AudioBuffer> {
  const read = async () => context.decodeAudioData(await (await fetch(path)).arrayBuffer());
  return firstValueFrom(defer(read).pipe(retry({ delay: pauseBetweenReads })));
}
