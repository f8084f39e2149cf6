/** Keeps the ids of one channel away from those of the notices that have a fixed one. */
class Channel {
  private last = 0;

  constructor(
    /** By which the phone knows it, for good: what the driver has set for it hangs on that. */
    readonly name: string,
    /** The key of what the driver reads in the phone's settings. */
    readonly text: string,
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
  JOB: new Channel('Job information', 'notificationChannels.job', 4096),
  CHAT: new Channel('Chat', 'notificationChannels.chat', 8192),
  BREAK: new Channel('Break', 'notificationChannels.break', 16_384),
  ERROR: new Channel('Error', 'notificationChannels.error', 32_768),
} as const;
