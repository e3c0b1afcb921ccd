/*
 * Lists the ids of the installed modules by category and downloads those that are referred to but
 * not installed. A download run compares three lists, of what is online, referred to and
 * installed, and reports its progress as a part of 1.
 */
import { Injectable } from '@angular/core';
import { injectCategoryServices } from '../../../../components/category/category-services';
import type { ModuleRecord } from '../../../../content/module-record';
import { categoryKeys, perCategory } from '../../../../services/content-address';
import type { ModuleIds } from '../../../../usercontent/backup/unassociated';
import type { Share } from '../../../../usercontent/backup/user-data';

/** The modules of all categories, beside what the user's material refers to. */
@Injectable({ providedIn: 'root' })
export class InstalledModules {
  private readonly services = injectCategoryServices();

  async installed(): Promise<ModuleIds> {
    const installed = perCategory<number[]>(() => []);
    for (const category of categoryKeys) {
      installed[category] = (await this.services[category].getModules()).map(({ id }) => id);
    }
    return installed;
  }

  /** One after the other. What the online side doesn't have is passed over. */
  async downloadMissing(referredModules: () => Promise<ModuleIds>, share: Share): Promise<void> {
    const online = perCategory<ModuleRecord[]>(() => []);
    for (const category of categoryKeys) online[category] = await this.services[category].getOnlineModules();
    // Asked for only now, so a failure to get the online lists ends the run before the user's
    // material is read.
    const referred = await referredModules();
    const installed = await this.installed();
    // Can't be 0 where it divides, as a download needs at least one referred id. With 4 ids, one
    // finished and the next at 50 percent, the share is (1 + 0.5) / 4 = 0.375.
    const total = categoryKeys.reduce((sum, category) => sum + referred[category].length, 0);
    let finished = 0;
    for (const category of categoryKeys) {
      for (const id of referred[category]) {
        const module = online[category].find((offered) => offered.id === id);
        if (installed[category].includes(id) || !module) continue;
        await this.services[category].downloadModule(module, (percent) =>
          share((finished + Number(percent) / 100) / total),
        );
        finished++;
      }
    }
  }
}
