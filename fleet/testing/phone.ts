import { WebSocket } from 'ws';

type Body = Record<string, unknown>;

export interface Received {
  readonly text: string;
  readonly id: string;
  readonly address: string;
  readonly body: Body;
}

/** A phone as the fleet sees one: it speaks the protocols over real sockets, with texts written out here. */
export class Phone {
  readonly device: string;
  private readonly url: string;
  private socket: WebSocket | undefined;
  private received: Received[] = [];
  private wake: () => void = () => undefined;
  jwt = '';

  constructor(url: string, device = 'phone-1') {
    this.url = url;
    this.device = device;
  }

  /** Posts a verb; the path is that of the service. */
  async post(path: string, verb: string, body: Body = {}): Promise<Body> {
    const response = await fetch(`${this.url}${path}?${verb}`, {
      method: 'POST',
      headers: this.jwt === '' ? {} : { Authorization: `bearer ${this.jwt}` },
      body: JSON.stringify(body),
    });
    return (await response.json()) as Body;
  }

  async logIn(loginID: string, password: string, more: Body = {}): Promise<Body> {
    const reply = await this.post('/DrvManWS', 'driverlogin', {
      deviceID: this.device,
      device: 'desktop',
      appVersion: '2.64.0',
      ...more,
      loginID,
      password,
    });
    this.jwt = typeof reply['jwt'] === 'string' ? reply['jwt'] : '';
    return reply;
  }

  async connect(): Promise<void> {
    const socket = new WebSocket(`${this.url.replace(/^http/, 'ws')}/ws/vexo/${this.device}`);
    socket.on('message', (data: Buffer) => {
      const text = data.toString();
      const [, address = '', id = '', json = ''] = /^(\w*)=(\w+)(.*)$/s.exec(text) ?? [];
      this.received.push({ text, id, address, body: JSON.parse(json) as Body });
      this.wake();
    });
    await new Promise((resolve, reject) => {
      socket.once('open', resolve);
      socket.once('error', reject);
    });
    this.socket = socket;
  }

  get closed(): Promise<unknown> {
    return new Promise((resolve) => this.socket?.once('close', resolve));
  }

  send(text: string): void {
    this.socket?.send(text);
  }

  /** The next frame with this wire ID; those before it that have other IDs stay. */
  async next(id: string, timeoutMs = 2000): Promise<Received> {
    const end = Date.now() + timeoutMs;
    for (;;) {
      const index = this.received.findIndex((frame) => frame.id === id);
      const [frame] = index < 0 ? [] : this.received.splice(index, 1);
      if (frame) {
        return frame;
      }
      if (Date.now() > end) {
        throw new Error(`No ${id}; there are ${this.received.map((other) => other.text).join('\n')}`);
      }
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, Math.max(1, end - Date.now()));
        this.wake = () => {
          clearTimeout(timer);
          resolve();
        };
      });
    }
  }

  /** Every frame that has come and was not asked for. */
  get rest(): string[] {
    return this.received.map((frame) => frame.id);
  }

  forget(): void {
    this.received = [];
  }

  /** Logs in and signs on, ready for work. */
  async signOn(login = '07700900001', password = 'driver1', registration = 'AB12 CDE'): Promise<void> {
    await this.logIn(login, password);
    await this.connect();
    this.send(`=SON${JSON.stringify({ JWT: this.jwt, SN: this.device, REG: registration, DST: 4097 })}`);
    await this.next('QPR');
  }

  close(): void {
    this.socket?.close();
  }
}
