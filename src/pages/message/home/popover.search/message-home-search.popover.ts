/*
 * Puts the shared sermon display into a popover, without any logic of its own.
 */
import { Component } from '@angular/core';
import { SermonDisplay } from '../../../sermons/home/sermon-display';

@Component({ selector: 'page-popover-search', imports: [SermonDisplay], template: `<sermon-display />` })
export class MessageSearchPopoverPage {}
