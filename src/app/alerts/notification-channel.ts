/** Keeps the ids of one channel away from those of the notices that have a fixed one. */
class Channel {
  private last = 0;

  constructor(
    /** As the phone shows it in its settings. */
    readonly name: string,
    private readonly idBase: number,
  ) {}

  /** Ids come round again after 65535 notices. */
  nextId(): number {
    this.last = (this.last % 65_535) + 1;
    return this.idBase + this.last;
  }
}

/** What the app's notices are about. The driver can silence each in the phone's settings. */
export const NotificationChannel = {
  JOB: new Channel('Job information', 4096),
  CHAT: new Channel('Chat', 8192),
  BREAK: new Channel('Break', 16_384),
  ERROR: new Channel('Error', 32_768),
} as const;
