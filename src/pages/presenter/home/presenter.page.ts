import { Component, computed, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuButton } from '../../../components/menu-button';
import { Dialogs } from '../../../components/navigation/dialogs';
import { networkStatus } from '../../../components/online';
import { Screen } from '../../../components/navigation/screen';
import { SideMenu } from '../../../components/navigation/side-menu';
import { LivePresentation } from '../../../components/presenting/live-presentation';
import { PresenterMonitorMenu } from '../../../components/presenting/presenter-monitor.menu';
import { ControlNamePipe, TextPipe, Texts } from '../../../components/text.pipe';
import { AppLife } from '../../../platform/device';
import { Network } from '../../../platform/network';
import { OutputServer } from '../../../platform/presenting';
import { Runtime } from '../../../platform/runtime';
import { Sharing } from '../../../platform/sharing';
import { StoredValues } from '../../../platform/values';
import { LoggerService } from '../../../services/logger';
import { type PresenterServer, PresenterService } from '../../../services/presenter/presenter';
import { checkedAddress, HubAddresses } from './hub-addresses';

/** Why a server can't start, by the code of the error. */
const reasons: Record<string, string> = {
  EADDRINUSE: 'PRESENTER_PORT_TAKEN',
  OTHER_WINDOW: 'PRESENTER_OTHER_WINDOW',
  INSECURE_PAGE: 'PRESENTER_INSECURE_PAGE',
};

/** Where the user says how what they present reaches the wall. */
@Component({
  selector: 'page-presenter',
  host: { class: 'ion-page' },
  imports: [
    ControlNamePipe,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonList,
    IonTitle,
    IonToggle,
    IonToolbar,
    MenuButton,
    TextPipe,
  ],
  templateUrl: './presenter.page.html',
  styleUrl: './presenter.page.css',
})
export class PresenterPage {
  private readonly presenterService = inject(PresenterService);
  private readonly live = inject(LivePresentation);
  private readonly screen = inject(Screen);
  private readonly sideMenu = inject(SideMenu);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly sharing = inject(Sharing);
  private readonly output = inject(OutputServer);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);
  private readonly network = inject(Network);
  private readonly runtime = inject(Runtime);
  private readonly hubs = new HubAddresses(inject(StoredValues));

  /** Phones have one address to hand on, through their share sheet. */
  protected readonly sheet = this.sharing.sheet;
  protected readonly hideLocal = !this.output.available || this.runtime.setting === 'ios';
  protected readonly servers: readonly PresenterServer[] = this.hideLocal ? ['cloud'] : ['cloud', 'local'];
  /** A page that came over a safe connection may open no other one. */
  protected readonly https = this.runtime.secure;
  protected readonly online = networkStatus();
  protected readonly localAddress = signal<readonly string[]>([]);

  private readonly options = signal(this.presenterService.getOptions());
  protected readonly communicatorAddressPort = computed(() => this.options().communicatorAddressPort);
  protected readonly presenterMode = computed(() => this.options().presenterMode);
  protected readonly autoPush = computed(() => this.options().autoPush);
  protected readonly communicatorAddressPortHistory = signal(this.hubs.get());

  protected readonly running = signal<Record<string, boolean>>({});
  protected readonly anyRunning = computed(() => Object.values(this.running()).some(Boolean));
  protected readonly communicatorConnected = this.live.connected;
  /** What is presented gets there now; a lost connection is tried again until it does. */
  protected readonly reached = signal<Record<string, boolean>>({});
  protected readonly starting = signal<Record<string, boolean>>({});
  private readonly connect = viewChild<ElementRef<HTMLElement>>('connect');
  private cloudServerLink = '';

  constructor() {
    this.presenterService.wallsChanged.pipe(takeUntilDestroyed()).subscribe(() => {
      const before = this.reached()['cloud'];
      this.checkPresenterMode();
      if (before && !this.reached()['cloud']) this.tellCloudLost();
    });
    this.network.online$.pipe(takeUntilDestroyed()).subscribe(() => void this.checkLocalAvailability());
    inject(AppLife)
      .resume$.pipe(takeUntilDestroyed())
      .subscribe(() => this.presenterService.reconnectCommunicator());
    this.checkPresenterMode();
    void this.checkLocalAvailability();
  }

  /** One button, so that the focus stays on it. */
  protected toggle(type: PresenterServer | 'communicator'): void {
    const isRunning = this.running()[type];
    if (type !== 'communicator') void (isRunning ? this.stopServer(type) : this.startServer(type));
    else if (isRunning) this.disconnectCommunicator();
    else this.connectCommunicator();
  }

  /** However long a key is held down. */
  protected pressedOnce(event: Event): void {
    if ((event as KeyboardEvent).repeat) event.preventDefault();
  }

  // Servers

  private async startServer(type: PresenterServer): Promise<void> {
    if (this.starting()[type]) return;
    this.starting.update((starting) => ({ ...starting, [type]: true }));
    try {
      this.cloudServerLink = (await this.presenterService.startServer(type)) ?? this.cloudServerLink;
    } catch (e) {
      this.logger.error(e);
      const { code, port = '' } = e as { code: string; port?: number };
      const reason = this.texts.get(reasons[code] ?? 'GENERAL_ACTION_FAILED');
      void this.dialogs.notice(`${reason} ${port}`.trim(), 5000, 'bottom');
    }
    this.starting.update((starting) => ({ ...starting, [type]: false }));
    this.checkPresenterMode();
  }

  private async stopServer(type: PresenterServer): Promise<void> {
    // It isn't lost.
    this.reached.update((reached) => ({ ...reached, [type]: false }));
    await this.presenterService.stopServer(type);
    this.checkPresenterMode();
  }

  /** Whoever leads a service looks at the text, not at this page. */
  private tellCloudLost(): void {
    const reason = this.presenterService.isTooLong ? 'PRESENTER_TEXT_TOO_LONG' : 'PRESENTER_CONNECTION_OFFLINE';
    const texts = ['PRESENTER_TYPE_CLOUD', reason].map((key) => this.texts.get(key));
    void this.dialogs.notice(texts.join(': '), 5000, 'bottom');
  }

  private async checkLocalAvailability(): Promise<void> {
    if (!this.hideLocal) this.localAddress.set(await this.output.addresses().catch(() => []));
  }

  // The hub

  /** From the field, which can't have the focus while the hub is connected. */
  protected pressConnect(event: Event): void {
    event.preventDefault();
    const button = this.connect()?.nativeElement;
    button?.click();
    if (this.running()['communicator']) button?.focus();
  }

  private connectCommunicator(): void {
    const address = this.communicatorAddressPort().trim();
    const { formed, valid } = checkedAddress(address);
    if (formed) this.communicatorAddressPortHistory.set(this.hubs.add(address));
    if (!valid) return void this.dialogs.notice(this.texts.get('PRESENTER_INVALID_IP_ADDRESS'), 3000);
    this.presenterService.connectCommunicator(address, () => {
      const notice = this.dialogs.shownNotice(this.texts.get('PRESENTER_UNABLE_TO_CONNECT'), 5000, 'bottom');
      return { dismiss: () => void notice.then((shown) => shown.dismiss()) };
    });
    this.checkPresenterMode();
  }

  private disconnectCommunicator(): void {
    this.presenterService.disconnectCommunicator();
  }

  protected monitorCommunicator(): void {
    void this.screen.push('presenter-monitor');
  }

  protected setAddressPort(address: string): void {
    this.saveOptions({ communicatorAddressPort: address });
  }

  protected deleteAddressPort(position: number): void {
    this.communicatorAddressPortHistory.set(this.hubs.delete(position));
  }

  // Links

  private link(type: PresenterServer, address = this.localAddress()[0]): string {
    return type === 'cloud' ? this.cloudServerLink : `http://${address}:${this.presenterService.localPort}`;
  }

  protected generateQRCode(type: PresenterServer, address?: string): void {
    void this.dialogs.open('presenter-qr', { link: this.link(type, address) });
  }

  protected async copyLink(type: PresenterServer, address?: string): Promise<void> {
    try {
      await this.sharing.copy(this.link(type, address));
      await this.dialogs.notice(this.texts.get('PRESENTER_LINK_COPIED'));
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }

  protected async shareLink(type: PresenterServer): Promise<void> {
    await this.sharing.share({ url: this.link(type) }).catch((e: unknown) => this.logger.error(e));
  }

  // Options

  protected presenterModeChanged(on: boolean): void {
    if (on === this.presenterMode()) return;
    this.saveOptions({ presenterMode: on });
    const menu = { id: 'presenterMonitorMenu', component: PresenterMonitorMenu, injector: this.injector };
    this.sideMenu.offer(on ? menu : undefined);
  }

  protected autoPushChanged(on: boolean): void {
    if (on !== this.autoPush()) this.saveOptions({ autoPush: on });
  }

  private saveOptions(changes: Partial<ReturnType<typeof this.options>>): void {
    this.options.update((options) => ({ ...options, ...changes }));
    this.presenterService.saveOptions(this.options());
  }

  /** Shows what runs; taps present nothing any more when nothing does. */
  private checkPresenterMode(): void {
    const { types, communicatorWanted, communicatorOpen, relayOpen } = this.presenterService;
    this.running.set({ communicator: communicatorWanted, cloud: types.has('cloud'), local: types.has('local') });
    this.reached.set({ communicator: communicatorOpen, cloud: relayOpen, local: true });
    if (!this.anyRunning()) this.presenterModeChanged(false);
  }

  protected stateOf(type: string): string {
    return this.running()[type] ? `state ${this.reached()[type] ? 'good' : 'bad'}` : '';
  }
}
