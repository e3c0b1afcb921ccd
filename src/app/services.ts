import { type AbstractType, inject, type Provider, type Type } from '@angular/core';
import { BibleService } from '../content/bible/bible-service';
import type { CategoryService, ContentNeeds } from '../content/category-service';
import { PoemsService } from '../content/poems/poems-service';
import { KorService, MessageService } from '../content/sermons/sermon-service';
import { SongsService } from '../content/songs/songs-service';
import { Databases } from '../platform/databases';
import { AppLife, DeviceLog, Display, Power, ScreenKeyboard, SplashScreen, SystemBrowser } from '../platform/device';
import { Files } from '../platform/files';
import { machine } from '../platform/machine';
import { Media, MediaControls } from '../platform/media';
import { Network } from '../platform/network';
import { OutputServer } from '../platform/presenting';
import { Runtime } from '../platform/runtime';
import { Sharing } from '../platform/sharing';
import { Updater } from '../platform/updater';
import { StoredValues } from '../platform/values';
import { AlertsService } from '../services/alerts';
import { BackendService } from '../services/backend';
import { BrowserService } from '../services/browser';
import { HomeService } from '../services/home';
import { LoggerService } from '../services/logger';
import { MakerForms } from '../services/maker-forms';
import { StateService } from '../services/navigation-state';
import { GlobalPlayerService } from '../services/player/global-player';
import { PowerControlService } from '../services/power-control';
import { PresenterService } from '../services/presenter/presenter';
import { SettingsService } from '../services/settings';
import { I18nService } from '../services/translations';
import { UpdatesService } from '../services/updates';
import { UserContentService } from '../services/user-content';
import { AnnotationsService } from '../usercontent/annotations';
import { BookmarksService } from '../usercontent/bookmarks';
import { HighlightsService } from '../usercontent/highlights';
import { HistoryService } from '../usercontent/history';
import { NotesService } from '../usercontent/notes/notes';
import { StatisticsService } from '../usercontent/read-marks';
import { ReadService } from '../usercontent/reading-list';

type Needs = readonly (AbstractType<unknown> | Type<unknown>)[];
type Made<N> = { [K in keyof N]: N[K] extends AbstractType<infer T> | Type<infer T> ? T : never };

/** One instance, made when it is first asked for; the compiler checks that its needs fit its constructor. */
const one = <T, const N extends Needs>(type: new (...needs: Made<N>) => T, ...needs: N): Provider => ({
  provide: type,
  useFactory: (...made: unknown[]) => new type(...(made as unknown as Made<N>)),
  deps: [...needs],
});

/** The same for a category's service, which gets what all of them need in one record. */
const category = (type: new (needs: ContentNeeds, player: GlobalPlayerService) => CategoryService): Provider => ({
  provide: type,
  useFactory: () => {
    const needs = {
      databases: inject(Databases),
      files: inject(Files),
      values: inject(StoredValues),
      backendService: inject(BackendService),
      loggerService: inject(LoggerService),
      userContentService: inject(UserContentService),
    };
    const service = new type(needs, inject(GlobalPlayerService));
    service.followOtherWindows();
    return service;
  },
});

/** What this machine offers, behind the interfaces that the services ask for. */
export function facilities(): { runtime: Runtime; values: StoredValues; providers: Provider[] } {
  const {
    runtime,
    values,
    databases,
    files,
    log,
    power,
    systemBrowser,
    display,
    splash,
    life,
    keyboard,
    media,
    mediaControls,
    sharing,
    output,
    updater,
    network,
  } = machine();
  const providers = [
    { provide: Runtime, useValue: runtime },
    { provide: StoredValues, useValue: values },
    { provide: Databases, useValue: databases },
    { provide: Files, useValue: files },
    { provide: DeviceLog, useValue: log },
    { provide: Power, useValue: power },
    { provide: SystemBrowser, useValue: systemBrowser },
    { provide: Display, useValue: display },
    { provide: SplashScreen, useValue: splash },
    { provide: AppLife, useValue: life },
    { provide: ScreenKeyboard, useValue: keyboard },
    { provide: Media, useValue: media },
    { provide: MediaControls, useValue: mediaControls },
    { provide: Sharing, useValue: sharing },
    { provide: OutputServer, useValue: output },
    { provide: Updater, useValue: updater },
    { provide: Network, useValue: network },
  ];
  return { runtime, values, providers };
}

export const services: Provider[] = [
  one(BrowserService, Runtime),
  one(BackendService, Runtime),
  one(LoggerService, DeviceLog),
  one(PowerControlService, Power),
  one(GlobalPlayerService, Media, MediaControls, Files, PowerControlService),
  one(SettingsService, StoredValues),
  one(I18nService, SettingsService),
  one(StateService, Databases),
  one(HomeService, StoredValues),
  one(UpdatesService, Runtime, BackendService, Updater, Files, StoredValues),
  one(AlertsService, Runtime, BackendService, StoredValues),
  one(PresenterService, StoredValues, BackendService, OutputServer, Network, PowerControlService, Display),
  one(UserContentService, Databases),
  category(BibleService),
  category(MessageService),
  category(KorService),
  category(SongsService),
  category(PoemsService),
  one(HighlightsService, UserContentService, StoredValues),
  one(BookmarksService, UserContentService, StoredValues),
  one(StatisticsService, UserContentService),
  one(HistoryService, UserContentService, StoredValues),
  one(AnnotationsService, UserContentService, StoredValues),
  one(NotesService, UserContentService, StoredValues),
  one(ReadService, UserContentService, StoredValues, HistoryService),
  one(MakerForms, Runtime, BackendService, SettingsService),
];
